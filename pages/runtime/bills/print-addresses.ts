import type { BillLayout, SlipLayout } from '@zarvo/native-contract/books/print-views/print-views';
import { withQuery } from '@zarvo/native-contract/request-address';
import { apiUrl } from '../books/api-base';

const PRINT_VIEWS = '/api/zarvo/invoice/print-view';

/** Address of one page with all the bills, to be handed to the printer. */
export function printViewUrl(ids: readonly string[], layout: Partial<BillLayout> = {}): string {
  return documentsUrl(PRINT_VIEWS, ids, layout);
}

export function voucherPrintViewUrl(ids: readonly string[], layout: Partial<SlipLayout> = {}): string {
  return documentsUrl(`${PRINT_VIEWS}/voucher`, ids, layout);
}

export function ewbPrintViewUrl(id: string): string {
  return apiUrl(`${PRINT_VIEWS}/ewb/${encodeURIComponent(id)}`);
}

function documentsUrl(path: string, ids: readonly string[], layout: Partial<BillLayout>): string {
  const { page_size, paper, number_of_copies } = layout;
  return withQuery(apiUrl(`${path}/${ids.map(encodeURIComponent).join('/')}`), {
    page_size,
    // The usual paper needs no mention in the address.
    paper: paper === 'a5' ? paper : undefined,
    number_of_copies,
  });
}
