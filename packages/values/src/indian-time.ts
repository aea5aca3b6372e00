import { formatDate } from './format';

const AHEAD_MS = 5.5 * 3_600_000;

/** The clock in the shops as YYYY-MM-DD HH:MM:SS, wherever this computer is; the empty text for no time. */
export function indianTime(time: string | number | Date): string {
  const moment = new Date(time).getTime();
  if (Number.isNaN(moment)) return '';
  return new Date(moment + AHEAD_MS).toISOString().slice(0, 19).replace('T', ' ');
}

/** DD-MM-YYYY HH:MM */
export function formatIstDateTime(time: string | number): string {
  const text = indianTime(time);
  return text && `${formatDate(text.slice(0, 10))} ${text.slice(11, 16)}`;
}
