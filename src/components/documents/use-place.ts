/*
 * Ties a document's store to the account its money moves through. Changing the store clears the
 * account, useDocumentStore then loads the new store's accounts, and the watcher here fills one in
 * when that list arrives.
 */
import { watch } from 'vue'
import { presetAccount, withAccount } from '@/api/accounts'
import { useDocumentStore } from './document-store'

/** A document that stands in a store and moves money there. */
export interface Placed {
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  /** As it was saved. */
  saved: { storeId: number; accountId: number; accountName: string } | null
}

/** The store of a document, and the account there that its money comes into or leaves. */
export function usePlace(tag: string, document: Placed) {
  const store = useDocumentStore(
    tag,
    document,
    (list, storeId) => {
      const { saved } = document
      // The saved account is added only to the list of the store it was saved with.
      return saved?.storeId === storeId ? withAccount(list, saved.accountId, saved.accountName) : list
    },
    (storeId, storeName) => Object.assign(document, { storeId, storeName, accountId: 0, accountName: '' }),
  )
  const { accounts, preference } = store

  watch(
    () => accounts.value.list,
    (list) => {
      const { saved, storeId, accountId } = document
      const isSaved = saved?.storeId === storeId && saved.accountId === accountId
      // An empty list has nothing to choose from yet, and a saved pair of store and account is
      // left as it was.
      if (!list.length || isSaved) return
      const { enableDefaultReceiptAccount, defaultReceiptAccountId } = preference.value
      const preferred = enableDefaultReceiptAccount === 1 ? defaultReceiptAccountId : 0
      // An account already chosen stays if the list has it. The preference counts only if it has
      // been read by now.
      const account = list.find(({ id }) => id === accountId) ?? presetAccount(list, preferred)
      if (account) chooseAccount(account.id)
    },
  )

  function chooseAccount(id: number) {
    const account = accounts.value.list.find((one) => one.id === id)
    Object.assign(document, { accountId: id, accountName: account?.name ?? '' })
  }

  return { ...store, chooseAccount }
}
