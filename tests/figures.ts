/*
 * Reads a customer's debt and the money totals of one running service as whole cents, so that they
 * can be compared exactly. `readFigures` signs in and asks over the service's paths, while
 * `findCustomer` looks straight into its books for the id.
 */
import { Client } from '../service/testing'
import type { Phone } from './fixtures'

const FUNDS = '/tenant/funds'
/**
 * Rounded because 1.15 * 100 gives 114.99999999999999, which has to count as 115.
 */
const cents = (value: number) => Math.round(value * 100)

/** What every screen tells of a customer and the money, read from the service, in cents. */
export async function readFigures({ service }: Phone, customerId: number) {
  const client = new Client(service)
  await client.signIn()
  const days = { startDate: 1, endDate: 4_000_000_000 }
  const { debtAmount } = await client.get('/tenant/customer/customer/mgr/view', { id: customerId })
  const statement = await client.get(`${FUNDS}/reconciliation/customer-recon/flow`, { customerId, ...days })
  const { summary } = await client.get(`${FUNDS}/reconciliation/flow/list`, { page: 1, pageSize: 1, ...days })
  const { list } = await client.get(`${FUNDS}/account/account-overview/list`, { page: 1, pageSize: 100 })
  const balance = (list as Array<{ balance: number }>).reduce((sum, account) => sum + account.balance, 0)
  return {
    debt: cents(debtAmount),
    statement: cents(statement.grandTotal),
    balance: cents(balance),
    flow: cents(summary.totalIn - summary.totalOut),
  }
}

/**
 * The first of that name is taken; an unknown name throws here.
 */
export const findCustomer = ({ service }: Phone, name: string) =>
  service.books.customers.all().find((customer) => customer.name === name)!.id
