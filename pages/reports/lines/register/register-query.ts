import {
  getPurchaseRegister,
  getRegisterNames,
  getRepresentativeSales,
  getSalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { type AskedPeriod, askInParts } from '~/kit/report/ask-in-parts';
import type { ShownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { purchaseRegisterLine, type RegisterLine, saleRegisterLines } from './model';
import { representativeLines } from './representative';
import type { RegisterKind, RegisterSearch } from './search';

type Choices = Pick<RegisterSearch, 'pay' | 'gst' | 'category' | 'mfr' | 'item' | 'units'>;

/** What the engine leaves out isn't sent; areas and representatives are chosen here. */
export function registerQuery(kind: RegisterKind, choices: Choices, start_date: string, end_date: string) {
  const { category, mfr, item, units } = choices;
  const period = { start_date, end_date };
  const saleBills = saleBillFilterParams(choices);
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
  const isConverted = kind === 'representative' && units === 'ltkg';
  const named = <Part>(ask: (part: AskedPeriod) => ShownQuery<{ data: Part }>, asking?: AskingQuery) =>
    Promise.all([
      booksQuery(getRegisterNames, {}).queryFn(asking),
      askInParts(period, part => ask(part).queryFn(asking)),
    ]).then(([names, parts]) => [names.data, parts.map(({ data }) => data)] as const);
  const read: Record<RegisterKind, (asking?: AskingQuery) => Promise<RegisterLine[]>> = {
    sales: async asking =>
      saleRegisterLines(
        ...(await named(
          part => booksQuery(getSalesRegister, { query: { ...asked.sales, ...part } }),
          asking,
        )),
      ),
    purchases: async asking => {
      const { data } = await booksQuery(getPurchaseRegister, { query: asked.purchases }).queryFn(asking);
      return data.rows.map(purchaseRegisterLine);
    },
    representative: async asking => {
      const [names, parts] = await named(
        part => booksQuery(getRepresentativeSales, { query: { ...asked.representative, ...part } }),
        asking,
      );
      return representativeLines(names, parts, isConverted);
    },
  };
  return { queryKey: ['party-register', kind, asked[kind], isConverted], queryFn: read[kind] };
}
