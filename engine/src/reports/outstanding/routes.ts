import { getRepresentativeOutstanding } from '@zarvo/native-contract/books/reports/outstanding/representative-outstanding';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { representativeOutstanding } from './representative-outstanding';

export const reads: Route<ReadContext>[] = [
  route(getRepresentativeOutstanding, ({ context, query }) => ({
    data: { rows: representativeOutstanding(context.database, askedPeriod(query), query) },
  })),
];
