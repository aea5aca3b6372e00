import {
  getPurchaseRegister,
  getRepresentativeSales,
  getSalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { askInParts } from '~/kit/report/ask-in-parts';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { purchaseRegisterLine, type RegisterLine, representativeSalesLine, saleRegisterLines } from './model';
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
      units: units === 'ltkg' ? ('converted' as const) : ('units' as const),
      ...(mfr.length > 0 && { companies: JSON.stringify(mfr) }),
      ...(item.length > 0 && { products: JSON.stringify(item) }),
    },
  };
  const read: Record<RegisterKind, (asking?: AskingQuery) => Promise<RegisterLine[]>> = {
    sales: async asking => {
      const parts = await askInParts(period, part =>
        booksQuery(getSalesRegister, { query: { ...asked.sales, ...part } }).queryFn(asking),
      );
      return parts.flatMap(({ data }) => saleRegisterLines(data));
    },
    purchases: async asking => {
      const { data } = await booksQuery(getPurchaseRegister, { query: asked.purchases }).queryFn(asking);
      return data.rows.map(purchaseRegisterLine);
    },
    representative: async asking => {
      const { data } = await booksQuery(getRepresentativeSales, { query: asked.representative }).queryFn(
        asking,
      );
      return data.rows.map(representativeSalesLine);
    },
  };
  return { queryKey: ['party-register', kind, asked[kind]], queryFn: read[kind] };
}
