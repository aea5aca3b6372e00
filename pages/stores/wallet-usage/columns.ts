/*
 * Turns wallet entries into the columns, sums and printed paper of the usage list. usageColumns
 * builds the table, usageView sums the entries by it, and usagePaper labels the result for print.
 * Amounts stay whole paise throughout and become rupees only in formatPaise.
 */
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import type { WalletEntry } from '@zarvo/native-contract/control/wallet';
import { counted } from '@zarvo/values/format';
import { summedView } from '~/kit/report/column-sums';
import type { ColumnTable, FigureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { ReportModelResult } from '~/kit/report/report-view';
import { formatPaise, walletTime } from '../wallet';

type NamedStore = Pick<ControlStore, 'store_id' | 'gstin' | 'trade_name'>;

export function usageColumns(stores: readonly NamedStore[], count: number): ColumnTable<WalletEntry> {
  // Companies are found by GSTIN, or by id where they have none. Both sides are put in capitals,
  // so "37abcde1234f1z5" finds its name too.
  const names = new Map(
    stores.map(({ store_id, gstin, trade_name }) => [(gstin || store_id).toUpperCase(), trade_name]),
  );
  return {
    at: {
      title: 'When',
      width: '10.5rem',
      text: walletTime,
      total: entryCount(count),
      paper: { kind: 'code' },
    },
    company: {
      title: 'Company',
      width: 'minmax(10rem, 0.8fr)',
      // A company outside this account's list is shown as the entry names it.
      text: ({ store }) => names.get(store.toUpperCase()) ?? store,
      paper: { minEm: 10, maxEm: 18 },
    },
    request: { title: 'Request', width: 'minmax(12rem, 1fr)', text: ({ request }) => request, fill: true },
    charged: amount('Charged', entry => !entry.credit),
    added: amount('Added', entry => entry.credit),
    balance: {
      title: 'Balance',
      width: '8rem',
      // The balance is what was left after the entry, so adding up the rows would mean nothing.
      figure: ({ balance }) => balance,
      format: formatPaise,
      summed: false,
    },
  };
}

/**
 * Charged and Added split one amount by the credit flag. A charge of 550 counts 550 in Charged and
 * 0 in Added, where isBlank keeps the cell empty instead of showing a zero.
 */
function amount(title: string, isMeant: (entry: WalletEntry) => boolean): FigureColumn<WalletEntry> {
  return {
    title,
    width: '7rem',
    figure: entry => (isMeant(entry) ? entry.amount : 0),
    isBlank: entry => !isMeant(entry),
    format: formatPaise,
  };
}

export function usageView(
  entries: readonly WalletEntry[],
  table: ColumnTable<WalletEntry>,
): ReportModelResult<WalletEntry> {
  // Copied because summedView is handed an array of its own, while the entries belong to the query
  // cache.
  return summedView([...entries], table);
}

export function usagePaper({ count, total }: PrintedList<WalletEntry>, email: string): ReportPaper {
  return {
    lines: [{ label: `Wallet of ${email}` }],
    totals: [{ ...total, label: `Total · ${entryCount(count)}` }],
  };
}

export function entryCount(count: number): string {
  return counted(count, 'entry');
}
