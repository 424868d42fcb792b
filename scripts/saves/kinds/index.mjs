import { money } from './money.mjs'
import { partiesAndGoods } from './parties-and-goods.mjs'
import { staff } from './staff.mjs'
import { steps } from './steps.mjs'
import { stock } from './stock.mjs'
import { trade } from './trade.mjs'

/**
 * What is saved. Each is opened from a tile of the home tab: `url`, and from a list by the button `tap`; or the `form`
 * with a record of the books: one to be `edited` or `copied`, or the `source` with the name of its parameter.
 *
 * `call`: how the address that saves ends. `fill` types a mark that `typed` reads again and `count` finds in the books.
 * `twin` is what another phone sends meanwhile, of the same kind; `elsewhere` is what happens to an edited record, and
 * gives what tells whether it still holds. `follows`: whether what belongs to the record is booked as often as itself.
 * `shown`: what is wrong with the page that stays open. `hasNeighbour`: another one is saved while the first is on its
 * way; `isAlone`: no second counter; `isOnce`: none is equal to another.
 */
export const kinds = { ...partiesAndGoods, ...trade, ...money, ...stock, ...staff, ...steps }
