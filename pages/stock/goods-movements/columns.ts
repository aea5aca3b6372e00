import { formatDate } from '@zarvo/values/format';
import { formatReportQuantity } from '~/kit/figures/formats';
import type { ColumnTable } from '~/kit/report/list-columns';
import styles from './columns.module.css';
import type { GoodsEntry } from './model';

const isReceipt = ({ movement_type }: GoodsEntry) => movement_type === 'receipt';

export const goodsColumns: ColumnTable<GoodsEntry> = {
  date: {
    title: 'Date',
    width: '6.5rem',
    text: entry => formatDate(entry.movement_date),
    paper: { kind: 'code' },
  },
  type: {
    title: 'Entry',
    width: '5.5rem',
    text: entry => (isReceipt(entry) ? 'In' : 'Out'),
    cellClass: entry => (isReceipt(entry) ? undefined : styles.out),
    paper: { kind: 'code' },
  },
  item: {
    title: 'Product',
    width: 'minmax(13rem, 1.3fr)',
    fill: true,
    text: entry => entry.item_name || entry.sku,
  },
  batch: { title: 'Batch', width: '8rem', text: entry => entry.batch_number, paper: { kind: 'code' } },
  party: {
    title: 'Party',
    width: 'minmax(11rem, 1fr)',
    text: entry => entry.party_name,
    paper: { maxEm: 16 },
  },
  reference: {
    title: 'D.C. / Ref',
    width: '8rem',
    text: entry => entry.document_reference || entry.reference,
    paper: { title: 'D.C./Ref', kind: 'code' },
  },
  qty: {
    title: 'Qty',
    width: '6.5rem',
    figure: entry => Math.abs(entry.quantity_change),
    format: formatReportQuantity,
    summed: false,
    phone: 'main',
  },
  unbilled: {
    title: 'Unbilled',
    width: '6.5rem',
    figure: entry => entry.pending_quantity,
    format: formatReportQuantity,
    // What came and what went don't add up to anything.
    summed: false,
    cellClass: entry => (entry.pending_quantity > 0 ? styles.unbilled : undefined),
    phone: 'main',
  },
  bills: {
    title: 'Bills',
    width: '9rem',
    muted: true,
    phone: 'late',
    text: entry => entry.invoice_allocations.map(({ invoice_number }) => invoice_number).join(', '),
    paper: { exportOnly: true },
  },
};
