/*
 * Checks the texts that the request log shows for a row, the search over them and the choice of
 * the record that Enter opens. Two small builders give a complete row or change, so each case
 * states only the fields it is about. The functions under test are pure, so nothing is mocked and
 * the order of the tests doesn't matter.
 */
import type { RequestChange, RequestLogRow } from '@zarvo/native-contract/books/request-log/request-log';
import { expect, test } from 'vitest';
import {
  actionText,
  addressText,
  changedRecord,
  changesText,
  deviceText,
  receivedText,
  requestMatcher,
} from './model';

/**
 * The given fields are spread last and replace the defaults. The default is a local request with a
 * known route, no device label and no changes.
 */
const row = (fields: Partial<RequestLogRow> = {}): RequestLogRow => ({
  id: '7',
  received: '2026-05-01 18:30:01Z',
  route: 'POST /api/zarvo/outward-invoice',
  action: 'createOutwardInvoice',
  outcome: 'done',
  user_name: 'Ravi',
  user_email: 'ravi@shop.example',
  device_label: '',
  via: 'local',
  ip: '127.0.0.1',
  status: 200,
  request_id: 'request-1',
  repeat_of: '',
  path: '/api/zarvo/outward-invoice',
  changes: [],
  ...fields,
});
const change = (op: RequestChange['op'], table: string, count: number, id = 'abc'): RequestChange => ({
  op,
  table,
  count,
  ids: [id],
});

// The texts are worked out while the table is built, before a test runs. The first case crosses
// midnight: 18:30:01 UTC plus 5:30 is 00:00:01 on the next day.
test.each([
  [receivedText(row()), '02-05-2026 00:00:01'],
  [receivedText(row({ received: 'long ago' })), 'long ago'],
  [actionText(row()), 'New outward bill'],
  [actionText(row({ route: 'POST /api/zarvo/x', action: 'mergeItemBatches' })), 'Merge item batches'],
  [actionText(row({ route: 'POST /api/zarvo/x', action: '' })), 'POST /api/zarvo/x'],
  [deviceText(row()), 'Main device'],
  [deviceText(row({ via: 'relay' })), ''],
  [addressText(row()), ''],
  [addressText(row({ ip: '10.0.0.7' })), '10.0.0.7'],
])('a cell reads %s', (shown, expected) => {
  expect(shown).toBe(expected);
});

// The changes are given out of order on purpose: bill lines stand before the bill, and a change
// before the creations.
test('what a request changed is told by kind, what matters most first', () => {
  const changes = [
    change('changed', 'stock_batches', 2),
    change('created', 'invoice_items', 3),
    change('created', 'invoice_master', 1),
    change('created', 'print_settings', 2),
    change('deleted', 'footer_messages', 1),
  ];
  expect(changesText(row({ changes }))).toBe(
    'created 1 bill, 3 bill lines, 2 print settings · changed 2 batches · deleted 1 footer line',
  );
  // Both rows have the user Ravi, but only the first has batches among its changes, so the two
  // words must be found across different fields of one row.
  const rows = [row({ changes }), row()];
  expect(rows.filter(requestMatcher('ravi batches'))).toEqual([rows[0]]);
});

// In turn: a deleted bill can't be opened; an id that begins with # and a table without a screen
// give nothing; a ledger entry is passed over for the voucher after it; and of two records that
// could open, the first given wins.
test.each([
  [[change('deleted', 'invoice_master', 1)], null],
  [[change('created', 'invoice_master', 1, '#1'), change('created', 'places', 1)], null],
  [
    [change('changed', 'ledger', 1), change('changed', 'journal_master', 1)],
    '/transactions/accounting/vouchers/abc',
  ],
  [[change('changed', 'accounts_master', 1), change('created', 'invoice_master', 1)], '/accounts/abc'],
])('Enter opens the first record that is still there', (changes, address) => {
  expect(changedRecord(changes)?.to ?? null).toBe(address);
});
