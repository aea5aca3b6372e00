/*
 * Decides where a row of the party and product reports leads. A detail line opens its bill; a
 * summary line leads to the lines behind it or to the report from the other side.
 */
import { useNavigate } from '@tanstack/react-router';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { type PartyProductKind, partyProductKinds } from './choices';
import type { PartyProductLine } from './lines';
import type { PartyProductSearch } from './route';

/** A party's products and a product's parties lead to each other. */
const REPORTS = {
  sales: {
    party: '/reports/analytical-reports/customer-vs-product-sales',
    product: '/reports/analytical-reports/product-vs-customer-sales',
  },
  purchases: {
    party: '/reports/analytical-reports/supplier-vs-product-purchases',
    product: '/reports/analytical-reports/product-vs-supplier-purchases',
  },
} as const;

export function usePartyProductLinks(kind: PartyProductKind, search: PartyProductSearch) {
  const { product, view, start_date, end_date, pay, gst, billed } = search;
  const { side, trade } = partyProductKinds[kind];
  const navigate = useNavigate();
  const openBill = useOpenBill();
  // The choices that both sides understand. View, order and find text stay behind, as they belong
  // to the report being left.
  const same = { start_date, end_date, pay, gst, billed };

  /** Opens the bill of a line, or the lines that it sums up. */
  const open = (row: ReportRow<PartyProductLine>) => {
    if (isGroupRow(row)) return;
    if (view === 'detail') {
      // Goods still without a bill have an empty id, so there is nothing to open.
      if (row.billId) openBill(row.billId);
      return;
    }
    // Place, marks and sorting belong to the summary's rows and are reset for the detail lines.
    const lines = { ...search, view: 'detail' as const, at: '', sel: [], sort: '' };
    if (side === 'party') {
      // Copied because the line's list is readonly. A group's line carries several ids, so its
      // detail shows all of its products.
      const items = [...row.productIds];
      void navigate({ to: '.', search: { ...lines, order: 'product' as const, items } });
    } else if (row.partyId) {
      void navigate({ to: REPORTS[trade].party, search: { ...same, party: row.partyId, items: [product] } });
    } else {
      // A buyer without an account can't be looked up by id. The report stays here and takes his
      // key and name, which the model needs together to single him out.
      const { partyKey: party, name: q } = row;
      void navigate({ to: '.', search: { ...lines, order: 'party' as const, party, q } });
    }
  };

  const openProduct = (item: string) =>
    void navigate({ to: REPORTS[trade].product, search: { ...same, product: item } });

  return { open, openProduct };
}
