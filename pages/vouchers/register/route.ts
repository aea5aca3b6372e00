/*
 * Defines the address of the voucher register and how its search is read. The option lists feed
 * both the fields of the screen and the parser, and the types of the choices are derived from
 * them.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';

/**
 * Each value is a whole list of kinds joined by commas, and titles and new entries are looked up
 * by that exact string, so the order of the kinds counts. `as const` keeps the literals for the
 * type below: a choice added here needs a title in the model before it compiles.
 */
export const voucherTypeOptions = [
  { value: '', label: '* All' },
  { value: 'BR,CR', label: 'Receipts' },
  { value: 'BP,CP', label: 'Payments' },
  { value: 'JV', label: 'Journals' },
  { value: 'CNI,CNR,DNI,DNR', label: 'Financial notes' },
  { value: 'CNI,CNR', label: 'Credit notes' },
  { value: 'DNI,DNR', label: 'Debit notes' },
] as const;
export type VoucherTypeFilter = (typeof voucherTypeOptions)[number]['value'];

export const voucherModeOptions = [
  { value: '', label: '* All' },
  { value: 'Cash', label: 'Cash' },
  { value: 'Bank', label: 'Bank' },
] as const;

export function parseVoucherRegisterSearch(search: RawSearch) {
  return {
    ...parsePeriodSearch(search),
    // The list has the order of the books, and no column to hide.
    ...parseReportSearch(search, [], []),
    voucher_type: searchChoice(search.voucher_type, voucherTypeOptions, ''),
    mode: searchChoice(search.mode, voucherModeOptions, ''),
  };
}

export type VoucherRegisterSearch = ReturnType<typeof parseVoucherRegisterSearch>;

export const AppTransactionsAccountingVouchersIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/accounting/vouchers/',
  ...screenSearch(parseVoucherRegisterSearch),
});
