/*
 * Builds the rows of an alert list for the stock items as they stand on one day. stockAlerts has
 * itemAlerts judge each item's quantity, price and batches, with expiryAlert deciding about the
 * dates. The resulting lines are dealt out under one heading per kind and sorted by compareAlerts.
 * Days are compared as text, so the given day must be YYYY-MM-DD like the expiry dates.
 */
import { salePrice } from '@zarvo/bill-model/item-line';
import type { StockBatch, StockItem } from '@zarvo/native-contract/books/items/items';
import { addDays, daysBetween } from '@zarvo/values/calendar-date';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { formatCount } from '~/kit/figures/formats';

const ALERT_DAYS = 90;

const LABELS = {
  expired: 'Expired batches',
  expiring: `Expiring within ${ALERT_DAYS} days`,
  'no-expiry': 'Batches without expiry date',
  negative: 'Below zero stock',
  unpriced: 'In stock, no sale price',
};
/**
 * The order here is the order of the groups in the list. A kind added here needs its text in
 * LABELS as well.
 */
const ALERTS = ['expired', 'expiring', 'no-expiry', 'negative', 'unpriced'] as const;
type Alert = (typeof ALERTS)[number];

interface AlertHeading {
  kind: 'group';
  id: string;
  alert: Alert;
  label: string;
}

interface AlertLine {
  kind: 'line';
  id: string;
  alert: Alert;
  itemId: string;
  name: string;
  packing: string;
  batch: string;
  /** The day on which the batch expires, YYYY-MM-DD, or empty. */
  expiry: string;
  /** How many days are left until then, below zero once it has expired; null without a date. */
  daysLeft: number | null;
  qty: number;
}

export type StockAlertRow = AlertHeading | AlertLine;

type WatchedItem = Pick<
  StockItem,
  | 'id'
  | 'entry_type'
  | 'name'
  | 'packing_label'
  | 'quantity_on_hand'
  | 'sale_price'
  | 'alternate_sale_price'
  | 'gst_rate'
> & { batches: readonly Pick<StockBatch, 'id' | 'number' | 'closing_stock' | 'expiry_date'>[] };

/** The goods that need somebody's attention on this day. Each kind has its heading, without lines too. */
export function stockAlerts(items: readonly WatchedItem[], day: string): StockAlertRow[] {
  const lines = items
    .filter(({ entry_type }) => entry_type === 'ITEM')
    .flatMap(item => itemAlerts(item, day));
  return ALERTS.flatMap(alert => {
    const own = lines.filter(line => line.alert === alert).sort(compareAlerts);
    return [
      { kind: 'group', id: `group:${alert}`, alert, label: `${LABELS[alert]} (${formatCount(own.length)})` },
      ...own,
    ];
  });
}

function itemAlerts(item: WatchedItem, day: string): AlertLine[] {
  const { id: itemId, name, packing_label, quantity_on_hand: qty } = item;
  const line = (alert: Alert): AlertLine => ({
    kind: 'line',
    id: `${alert}:${itemId}`,
    alert,
    itemId,
    name,
    packing: packing_label.trim(),
    batch: '',
    expiry: '',
    daysLeft: null,
    qty,
  });
  const alerts = [
    ...(qty < 0 ? [line('negative')] : []),
    ...(qty > 0 && !salePrice(item).included ? [line('unpriced')] : []),
  ];
  for (const { id, number, closing_stock, expiry_date } of item.batches) {
    // A batch below zero is passed over here; a shortage shows through the item's own quantity
    // instead.
    if (closing_stock <= 0 || !number.trim()) continue;
    // A time after the date is cut off, and text that doesn't begin with a date becomes empty,
    // which counts as no expiry.
    const expiry = /^\d{4}-\d{2}-\d{2}/.exec(expiry_date)?.[0] ?? '';
    const alert = expiryAlert(expiry, day);
    if (!alert) continue;
    const daysLeft = expiry ? daysBetween(day, expiry) : null;
    const batch = { id: `${alert}:${itemId}:${id}`, batch: number, expiry, daysLeft, qty: closing_stock };
    alerts.push({ ...line(alert), ...batch });
  }
  return alerts;
}

function expiryAlert(expiry: string, day: string): Alert | null {
  if (!expiry) return 'no-expiry';
  // A batch still counts as unexpired on its last day. For the day 2025-06-01, 2025-05-31 is
  // expired, 2025-06-01 to 2025-08-30 is expiring, and 2025-08-31 gives no alert.
  if (expiry < day) return 'expired';
  return expiry <= addDays(day, ALERT_DAYS) ? 'expiring' : null;
}

function compareAlerts(a: AlertLine, b: AlertLine): number {
  // Lines below zero have no expiry, so the quantity decides: -12 comes before -3.
  const byQuantity = a.alert === 'negative' ? a.qty - b.qty : 0;
  return compareCodeOrder(a.expiry, b.expiry) || byQuantity || compareText(a.name, b.name);
}
