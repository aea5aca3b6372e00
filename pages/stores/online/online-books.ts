import type { OnlineLedger, SnapshotState } from '@zarvo/native-contract/online/online';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { compareText } from '@zarvo/values/text-order';
import { readStoredText, writeStoredText } from '~/runtime/stored-text';
import type { StoreChoice } from '../picker/store-rows';
import { backupKindLabel } from '../restore-points';
import { yearForDate, yearLabel } from '../years';

/** The years of one company that the user may read, newest first. */
export interface OnlineCompany {
  store_id: string;
  store_name: string;
  gstin: string;
  years: OnlineLedger[];
  latest_captured_at: string;
}

/** What the page knows of the backup that it shows. */
export interface SnapshotInfo {
  businessName: string;
  gstin: string;
  fyStart: string;
  fyEnd: string;
  capturedAt: string;
  kind: string;
  source: string;
}

const REMEMBERED_STORE = 'zarvo-online-store';
const MEGABYTE = 1024 * 1024;

/** The address of an opened backup; the pages of the books run below it. */
export function snapshotAppPath(backupId: string, inner = ''): string {
  return `/app/${encodeURIComponent(backupId)}/${inner.replace(/^[/\\]+/, '')}`;
}

/** The part of an address that leads to a place in the books; empty outside this backup. */
export function snapshotInnerPath(
  { pathname, search }: Pick<Location, 'pathname' | 'search'>,
  backupId: string,
): string {
  const base = snapshotAppPath(backupId);
  return pathname.startsWith(base) ? pathname.slice(base.length) + search : '';
}

export function onlineHomePath(ledgerId: string, view = ''): string {
  if (!ledgerId) return '/';
  return `/?${new URLSearchParams({ ledger: ledgerId, ...(view && { view }) })}`;
}

export function onlineCompaniesPath(next = ''): string {
  return `/?${new URLSearchParams({ view: 'companies', ...(next && { next }) })}`;
}

/**
 * The page to open after the sign-in, as this one's address names it; empty without one, and for any that isn't of this
 * site.
 */
export function pageAskedFor({ origin, search }: Pick<Location, 'origin' | 'search'>): string {
  const page = new URLSearchParams(search).get('page');
  if (!page || !URL.canParse(page, origin)) return '';
  const address = new URL(page, origin);
  return address.origin === origin ? address.href : '';
}

export function rememberedOnlineStore(): string {
  return readStoredText(REMEMBERED_STORE) ?? '';
}

export function rememberOnlineStore(storeId: string): void {
  writeStoredText(REMEMBERED_STORE, storeId);
}

export function groupOnlineLedgers(ledgers: readonly OnlineLedger[]): OnlineCompany[] {
  const companies = new Map<string, OnlineCompany>();
  const sorted = ledgers.toSorted(
    (a, b) =>
      compareText(a.store_name, b.store_name) ||
      compareText(a.store_id, b.store_id) ||
      compareText(b.fy_start, a.fy_start),
  );
  for (const ledger of sorted) {
    const { store_id, store_name, gstin } = ledger;
    const company = companies.get(store_id) ?? {
      store_id,
      store_name,
      gstin,
      years: [],
      latest_captured_at: '',
    };
    company.years.push(ledger);
    const captured = ledger.latest_captured_at ?? '';
    if (captured > company.latest_captured_at) company.latest_captured_at = captured;
    companies.set(store_id, company);
  }
  return [...companies.values()];
}

/** The year that is asked for; without one, the current year of the company that was read last. */
export function chooseOnlineLedger(
  ledgers: readonly OnlineLedger[],
  { wanted, remembered, today }: { wanted: string; remembered: string; today: string },
): OnlineLedger | null {
  const asked = ledgers.find(({ ledger_id }) => ledger_id === wanted);
  if (asked) return asked;
  const companies = groupOnlineLedgers(ledgers);
  const company = companies.find(({ store_id }) => store_id === remembered) ?? companies[0];
  return company ? yearForDate(company.years, today) : null;
}

/** Whether the shown backup is older than the newest one of its year, and which that is. */
export function backupAge(
  shownId: string,
  ledger: Pick<OnlineLedger, 'latest_backup_id' | 'latest_captured_at'> | null | undefined,
): { older: boolean; latestId: string; latestAt: string } {
  const latestId = ledger?.latest_backup_id ?? '';
  const older = shownId !== '' && latestId !== '' && shownId !== latestId;
  return { older, latestId, latestAt: ledger?.latest_captured_at ?? '' };
}

export function snapshotOpeningText(state: SnapshotState | null): string {
  if (!state) return 'Opening';
  const megabytes = (bytes: number) => (bytes / MEGABYTE).toFixed(1);
  switch (state.state) {
    case 'downloading':
      return state.total
        ? `Downloading ${megabytes(state.done)} of ${megabytes(state.total)} MB`
        : 'Downloading';
    case 'starting':
      return 'Starting';
    case 'ready':
      return 'Ready';
    case 'failed':
      return state.error || 'The backup could not be opened.';
  }
}

/** Whose books these are and as at when, in parts that stand one behind the other. */
export function snapshotBannerParts(info: SnapshotInfo): string[] {
  const { fyStart, fyEnd, capturedAt } = info;
  return [
    info.businessName.trim(),
    info.gstin.trim(),
    fyStart && fyEnd && `FY ${yearLabel({ fy_start: fyStart, fy_end: fyEnd })}`,
    capturedAt && `Backup ${capturedText(capturedAt, info.kind, info.source)}`,
  ].filter(Boolean);
}

/** When and why a backup was taken, such as "03-04-2026 10:00 (Automatic)". */
export function capturedText(capturedAt: string, kind: string, source: string): string {
  const label = kind && backupKindLabel(kind, source);
  return formatIstDateTime(capturedAt) + (label && ` (${label})`);
}

export function mergeSnapshotInfo(info: SnapshotInfo, state: SnapshotState | null): SnapshotInfo {
  if (!state) return info;
  return {
    businessName: state.store_name || info.businessName,
    gstin: state.gstin || info.gstin,
    fyStart: state.fy_start || info.fyStart,
    fyEnd: state.fy_end || info.fyEnd,
    capturedAt: state.captured_at || info.capturedAt,
    kind: state.kind || info.kind,
    source: state.source || info.source,
  };
}

export function onlineCompanyChoices(
  ledgers: readonly OnlineLedger[],
  openLedgerId: string,
  today: string,
): StoreChoice[] {
  return groupOnlineLedgers(ledgers).map(({ store_id, store_name, gstin, years }) => {
    const current = yearForDate(years, today);
    return {
      key: store_id,
      name: store_name,
      place: '',
      keeper: '',
      gstin,
      here: years.some(({ ledger_id }) => ledger_id === openLedgerId),
      years: years.map(year => ({
        key: year.ledger_id,
        label: yearLabel(year),
        current: year === current,
        here: year.ledger_id === openLedgerId,
        note: year.latest_backup_id ? 'Latest backup' : 'No verified backup yet',
        blocked: !year.latest_backup_id,
        backup: year.latest_backup_id ? formatIstDateTime(year.latest_captured_at) : '',
      })),
    };
  });
}
