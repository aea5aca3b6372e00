/*
 * Turns the balances per item and godown into the list of what lies where, and notes for each item
 * the godown it last came to and last left. Books without godowns get an empty answer before any
 * balance is worked out.
 */
import type { GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import type { BooksDatabase } from '@zarvo/service/database';
import { units } from '../figures/amounts';
import { godownBalances } from '../figures/godown-balances';
import { listGodowns } from './godowns';

/** What lies in each godown and in none, without the bill that is being changed. */
export function godownStock(database: BooksDatabase, excludedInvoice: string): GodownStock {
  const answer: GodownStock = {
    locations: listGodowns(database),
    balances: [],
    last_inward: {},
    last_outward: {},
  };
  if (!answer.locations.length) return answer;

  const [inward, outward] = [new Map<string, number>(), new Map<string, number>()];
  for (const { item, location, quantity, lastInward, lastOutward } of godownBalances(database, {
    excludedInvoice,
  })) {
    // A balance of zero isn't listed, but its godown can still be the last one used. On equal
    // numbers the godown met first stays.
    if (quantity) answer.balances.push({ product: item, location, quantity: units(quantity) });
    if (lastInward > (inward.get(item) ?? 0)) {
      inward.set(item, lastInward);
      answer.last_inward[item] = location;
    }
    if (lastOutward > (outward.get(item) ?? 0)) {
      outward.set(item, lastOutward);
      answer.last_outward[item] = location;
    }
  }
  return answer;
}
