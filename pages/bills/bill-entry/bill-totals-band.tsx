/*
 * Turns the already computed totals of a bill into labelled figures beside the net amount, leaving
 * out those that don't apply; it adds nothing up itself.
 */
import type { BillTax } from '@zarvo/bill-model/bill-line';
import type { BillTotals } from '@zarvo/bill-model/bill-totals';
import { counted, formatMoney } from '@zarvo/values/format';
import { memo } from 'react';
import { twoDecimals } from '~/entry/grid-formats';
import { DocTotals } from '~/kit/document/doc-section';
import { formatReportQuantity } from '~/kit/figures/formats';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';

interface BillTotalsBandProps {
  totals: BillTotals;
  tax: BillTax;
}

/**
 * `memo` compares both props by reference, so a redraw is spared only while the parent passes the
 * same `totals` and `tax` objects.
 */
export const BillTotalsBand = memo(function BillTotalsBand({ totals, tax }: BillTotalsBandProps) {
  const phone = usePhoneLayout();
  const { lines, units, gross, discount, taxable, cgst, sgst, igst, others, less, net } = totals;
  const included = tax.hasGstin ? '' : ' incl.';
  // Amounts are compared with 0 because a bare `discount &&` would leave a 0 that the filter
  // keeps. On a phone, without IGST, discount, others or less, just Taxable, CGST and SGST remain.
  const figures = [
    !phone && { label: 'Items', value: String(lines) },
    !phone && { label: 'Units', value: formatReportQuantity(units) },
    discount !== 0 && { label: `Gross${included}`, value: twoDecimals(gross) },
    discount !== 0 && { label: 'Discount', value: twoDecimals(discount) },
    { label: 'Taxable', value: twoDecimals(taxable) },
    tax.isIgst && { label: `IGST${included}`, value: twoDecimals(igst) },
    !tax.isIgst && { label: `CGST${included}`, value: twoDecimals(cgst) },
    !tax.isIgst && { label: `SGST${included}`, value: twoDecimals(sgst) },
    others !== 0 && { label: 'Others', value: twoDecimals(others) },
    less !== 0 && { label: 'Less', value: twoDecimals(less) },
  ].filter(figure => figure !== false);
  // The phone layout drops Items and Units from the figures, so their counts go here.
  return (
    <DocTotals label="Bill totals" figures={figures} net={formatMoney(net)}>
      {phone && <small>{`${counted(lines, 'item')} · ${counted(units, 'unit')}`}</small>}
    </DocTotals>
  );
});
