import { THIRDS, type Third } from '@zarvo/native-contract/books/reports/stock/stock-registers';
import type { ShownQuery } from '~/kit/report/report-answer';

type RegisterQuery<Item> = ShownQuery<{ data: { rows: Item[] } }>;

/** Asks for a register of all items in three parts, on which the engine works side by side. */
export function inThirds<Item>(ask: (third: Third) => RegisterQuery<Item>): RegisterQuery<Item> {
  return {
    queryKey: ask('first').queryKey,
    queryFn: async asking => {
      const parts = await Promise.all(THIRDS.map(third => ask(third).queryFn(asking)));
      return { data: { rows: parts.flatMap(({ data }) => data.rows) } };
    },
  };
}
