/*
 * Turns a kind of register and its choices into a query key and a function that reads the
 * register's lines. Sales and representative sales go through askNamedParts, which yields names
 * and parts that are then joined into lines; purchases are read with one call and mapped row by
 * row. The key holds the same parameters as the request, so a change of a choice that isn't sent
 * keeps the answer already there.
 */
import {
  getPurchaseRegister,
  getRepresentativeSales,
  getSalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import type { AskedPeriod } from '~/kit/report/ask-in-parts';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { askNamedParts } from '../named-parts';
import { purchaseRegisterLine, type RegisterLine, saleRegisterLines } from './model';
import { representativeLines } from './representative';
import type { RegisterKind, RegisterSearch } from './search';

type Choices = Pick<RegisterSearch, 'pay' | 'gst' | 'category' | 'mfr' | 'item' | 'units'>;

/** The query of a register. What the engine needn't know isn't sent: areas and representatives are chosen here. */
export function registerQuery(kind: RegisterKind, choices: Choices, start_date: string, end_date: string) {
  const { category, mfr, item, units } = choices;
  const period = { start_date, end_date };
  const saleBills = saleBillFilterParams(choices);
  // An empty choice is left out rather than sent empty: with mfr [] there is no companies
  // parameter, with ['A'] it is the text ["A"].
  const asked = {
    sales: { ...period, ...saleBills, ...(category && { category }) },
    purchases: period,
    representative: {
      ...period,
      ...saleBills,
      ...(mfr.length > 0 && { companies: JSON.stringify(mfr) }),
      ...(item.length > 0 && { products: JSON.stringify(item) }),
    },
  };
  // The conversion is worked out here from the same answer, so the flag must be in the key beside
  // the parameters. Without it, lines in units would be taken for lines in litres and kilograms.
  const isConverted = kind === 'representative' && units === 'ltkg';
  const read: Record<RegisterKind, (asking?: AskingQuery) => Promise<RegisterLine[]>> = {
    sales: async asking => {
      // The part is spread last, so its dates replace those of the whole period.
      const ask = (part: AskedPeriod) => booksQuery(getSalesRegister, { query: { ...asked.sales, ...part } });
      const { names, parts } = await askNamedParts(period, ask, asking);
      return saleRegisterLines(names, parts);
    },
    purchases: async asking => {
      const { data } = await booksQuery(getPurchaseRegister, { query: asked.purchases }).queryFn(asking);
      return data.rows.map(purchaseRegisterLine);
    },
    representative: async asking => {
      const ask = (part: AskedPeriod) =>
        booksQuery(getRepresentativeSales, { query: { ...asked.representative, ...part } });
      const { names, parts } = await askNamedParts(period, ask, asking);
      return representativeLines(names, parts, isConverted);
    },
  };
  return { queryKey: ['party-register', kind, asked[kind], isConverted], queryFn: read[kind] };
}
