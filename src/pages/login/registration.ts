import { login, register } from '@/api/auth'
import type { LoginResult } from '@/api/records'
import { fetchShopInfo } from '@/api/shop'
import { mayBeBooked } from '@/utils/request'
import { clearSession, saveLoginResult } from '@/utils/session'

export interface Newcomer {
  /** The company. */
  name: string
  mobile: string
  password: string
}

/** A registration that nobody answered: its company may be there, and must not be made twice. */
let unclear: Newcomer | null = null

/** Makes a company and signs into it, or into the one that an unanswered try has made already. */
export async function registerOnce(newcomer: Newcomer, ticket: string): Promise<LoginResult | null> {
  const made = unclear && (await findCompany(unclear))
  if (made) {
    unclear = null
    return made
  }
  unclear = newcomer
  try {
    const result = await register(newcomer.name, newcomer.mobile, newcomer.password, ticket)
    unclear = null
    return result
  } catch (error) {
    if (!mayBeBooked(error)) unclear = null
    const found = unclear && (await findCompany(newcomer).catch(() => null))
    if (!found) throw error
    unclear = null
    return found
  }
}

/** Whether number and password already open this very company; null when they don't. */
async function findCompany({ name, mobile, password }: Newcomer): Promise<LoginResult | null> {
  const enter = async (tenantId = 0) => {
    try {
      return await login(mobile, password, 1, tenantId, { silent: true })
    } catch (error) {
      if (mayBeBooked(error)) throw error
      return null
    }
  }
  const result = await enter()
  if (result?.needSelectTenant) {
    const company = result.tenantList?.findLast((tenant) => tenant.name === name)
    return company?.tenantId ? enter(company.tenantId) : null
  }
  if (!result) return null
  // One company alone may be one that this number had before.
  saveLoginResult(result)
  try {
    if ((await fetchShopInfo(true))?.name === name) return result
  } catch (error) {
    clearSession()
    throw error
  }
  clearSession()
  return null
}
