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

  const latest = { last_inward: new Map<string, number>(), last_outward: new Map<string, number>() };
  for (const balance of godownBalances(database, { excludedInvoice })) {
    const { item, location, quantity, lastInward, lastOutward } = balance;
    if (quantity) answer.balances.push({ product: item, location, quantity: units(quantity) });
    for (const [way, entry] of [
      ['last_inward', lastInward],
      ['last_outward', lastOutward],
    ] as const) {
      if (entry <= (latest[way].get(item) ?? 0)) continue;
      latest[way].set(item, entry);
      answer[way][item] = location;
    }
  }
  return answer;
}
