import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, textList } from '../report-query';
import { partyGrouping } from './outstanding-account';

/** What is unpaid of a party's bills by their age. Above zero is what the party owes, or a supplier is owed. */
export interface BillAgeingRow {
  account_id: string;
  account_name: string;
  mobile: string;
  /** The area or representative under which the party is listed; empty without one. */
  area: string;
  range_1: number;
  range_2: number;
  range_3: number;
  range_4: number;
  range_5: number;
  closing_balance: number;
}

/** The last day of a range of ages; 0 leaves the range out. */
export const dayBoundary = z.coerce.number().check(z.int(), z.gte(0), z.lte(999));

export const getBillAgeing = endpoint('GET', '/api/zarvo/special-reports/bill-ageing', {
  query: z.object({
    as_on_date: z.iso.date(),
    party_type: z._default(z.enum(['customer', 'supplier', 'farmer']), 'customer'),
    group_by: partyGrouping,
    /** Areas or representatives; none for all. */
    groups: textList,
    /** Also parties without an area or representative. */
    include_unassigned: flag,
    b1: z._default(dayBoundary, 30),
    b2: z._default(dayBoundary, 60),
    b3: z._default(dayBoundary, 90),
    b4: z._default(dayBoundary, 120),
  }),
}).answers<{
  data: BillAgeingRow[];
  groups: string[];
  /** Names of parties with unpaid bills that have no area or representative, and so aren't listed; empty for none. */
  left_out: string;
}>();
