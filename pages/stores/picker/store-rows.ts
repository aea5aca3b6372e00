import type { ControlLedger, ControlStore } from '@zarvo/native-contract/control/stores';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { compareText } from '@zarvo/values/text-order';
import { keeperStatusText, noKeeperText } from '../main-device';
import { type DecisionInput, openDecision } from '../open-decision';
import { yearForDate, yearLabel, yearsNewestFirst } from '../years';

/** One company as the picker shows it. */
export interface StoreChoice {
  key: string;
  name: string;
  place: string;
  gstin: string;
  /** The company's books are open now. */
  here: boolean;
  /** Who keeps the books, in one line. */
  keeper: string;
  years: YearChoice[];
}

export interface YearChoice {
  key: string;
  label: string;
  /** The year holds today. */
  current: boolean;
  here: boolean;
  /** What the year would open as, or why it doesn't. */
  note: string;
  blocked: boolean;
  /** The time of the year's latest backup, or empty. */
  backup: string;
}

export function storeRows(
  stores: readonly ControlStore[],
  inputFor: (store: ControlStore, ledgerId: string) => DecisionInput,
  today: string,
  open: { storeId: string; ledgerId: string },
): StoreChoice[] {
  return stores.toSorted(byTradeName).map(store => {
    const { authority, ledgers, store_id } = store;
    const here = store_id === open.storeId;
    const current = yearForDate(ledgers, today);
    const { deviceId, now } = inputFor(store, '');
    const keeper = authority.primary_device_id
      ? `Main device: ${keeperStatusText(authority, deviceId, now)}`
      : noKeeperText(authority);
    const yearRow = (year: ControlLedger): YearChoice => {
      const { kind, note } = openDecision(inputFor(store, year.ledger_id));
      return {
        key: year.ledger_id,
        label: yearLabel(year),
        current: year === current,
        here: here && year.ledger_id === open.ledgerId,
        note,
        blocked: kind !== 'open',
        backup: formatIstDateTime(year.latest_backup?.captured_at ?? ''),
      };
    };
    return {
      key: store_id,
      name: store.trade_name,
      place: store.place ?? '',
      gstin: store.gstin ?? '',
      here,
      keeper,
      years: yearsNewestFirst(ledgers).map(yearRow),
    };
  });
}

export function byTradeName(a: ControlStore, b: ControlStore): number {
  return compareText(a.trade_name, b.trade_name);
}

/** The year at which the choice begins: the open one, else the current one. */
export function currentYearIndex(choice: StoreChoice | undefined): number {
  const years = choice?.years ?? [];
  const open = years.findIndex(year => year.here);
  return Math.max(0, open >= 0 ? open : years.findIndex(year => year.current));
}
