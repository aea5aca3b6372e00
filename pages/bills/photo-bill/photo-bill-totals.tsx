import { addAmounts, subtractAmounts } from '@zarvo/bill-model/amounts';
import type { BillTax } from '@zarvo/bill-model/bill-line';
import type { BillReadHeader } from '@zarvo/bill-model/bill-read/read-entries';
import type { BillTotals } from '@zarvo/bill-model/bill-totals';
import { formatMoney } from '@zarvo/values/format';
import { formatGridQuantity, twoDecimals } from '~/entry/grid-formats';
import { DocTotals } from '~/kit/document/doc-section';

interface PhotoBillTotalsProps {
  header: BillReadHeader | null;
  totals: BillTotals;
  tax: BillTax;
}

/** What the lines come to, beside what the bill prints. */
export function PhotoBillTotals({ header, totals, tax }: PhotoBillTotalsProps) {
  const { lines, units, taxable, cgst, sgst, igst, others, less, net } = totals;
  const code = header?.source === 'qr' ? header.qr : null;
  const printed = header?.read?.result.totals.net ?? 0;
  const figures = [
    { label: 'Items', value: String(lines) },
    { label: 'Units', value: formatGridQuantity(units) || '0' },
    { label: tax.hasGstin ? 'Taxable' : 'Amount', value: twoDecimals(taxable) },
    { label: tax.isIgst ? 'IGST' : 'GST', value: twoDecimals(addAmounts(addAmounts(cgst, sgst), igst)) },
    (others !== 0 || less !== 0) && { label: 'Charges', value: twoDecimals(subtractAmounts(others, less)) },
    code && { label: 'E-invoice', value: twoDecimals(code.total) },
    !code && printed > 0 && { label: 'Bill', value: twoDecimals(printed) },
  ].filter(figure => figure !== false && figure !== null);
  return <DocTotals label="Bill totals" figures={figures} net={formatMoney(net)} />;
}
