import type { NoteTotals } from '@zarvo/bill-model/note-lines';
import { formatMoney } from '@zarvo/values/format';
import { memo } from 'react';
import { DocTotals } from '~/kit/document/doc-section';

interface NoteTotalsBarProps {
  totals: NoteTotals;
  isIgst: boolean;
}

export const NoteTotalsBar = memo(function NoteTotalsBar({ totals, isIgst }: NoteTotalsBarProps) {
  const { lines, taxable, cgst, sgst, igst, others, less, net } = totals;
  const figures = [
    { label: 'Lines', value: String(lines) },
    { label: 'Before GST', value: formatMoney(taxable) },
    !isIgst && { label: 'CGST', value: formatMoney(cgst) },
    !isIgst && { label: 'SGST', value: formatMoney(sgst) },
    (isIgst || igst !== 0) && { label: 'IGST', value: formatMoney(igst) },
    others !== 0 && { label: 'Others', value: formatMoney(others) },
    less !== 0 && { label: 'Less', value: formatMoney(less) },
  ].filter(figure => figure !== false);
  return <DocTotals label="Note totals" figures={figures} net={formatMoney(net)} />;
});
