import { gstinProblem } from '@zarvo/bill-model/bill-read/header';
import type { BillReadHeader } from '@zarvo/bill-model/bill-read/read-entries';
import { counted, formatMoney } from '@zarvo/values/format';
import { DocField, DocFields } from '~/kit/document/doc-section';
import styles from './photo-bill.module.css';

/** What the bill says of itself. */
export function BillFacts({ header }: { header: BillReadHeader }) {
  const { source, supplierGstin, read } = header;
  const qr = header.source === 'qr' ? header.qr : null;
  const total = read?.result.totals.net ?? 0;
  const photos = read ? 'E-invoice QR code and photos' : 'E-invoice QR code';
  return (
    <DocFields label="What was read">
      <DocField label="From">{source === 'qr' ? photos : 'Photos'}</DocField>
      <DocField label="Paper" className={styles.wrong}>
        {read?.result.other_paper}
      </DocField>
      <DocField label="GSTIN" className={gstinProblem(supplierGstin) && styles.wrong}>
        {supplierGstin || '—'}
      </DocField>
      <DocField label="Name">{read?.result.supplier_name}</DocField>
      {qr && <DocField label="Value">{`${formatMoney(qr.total)} · ${counted(qr.items, 'item')}`}</DocField>}
      {!qr && total > 0 && <DocField label="Total">{formatMoney(total)}</DocField>}
      <DocField label="IRN" className={styles.irn}>
        {qr?.irn}
      </DocField>
    </DocFields>
  );
}
