// Times of backups, moves and requests are those of the shop, wherever its computer thinks it is.

const PARTS = new Intl.DateTimeFormat('en-GB', {
  timeZone: 'Asia/Kolkata',
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** DD-MM-YYYY HH:MM; the empty text when there is no time to show. */
export function formatIstDateTime(time: string | Date): string {
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return '';
  const part = Object.fromEntries(PARTS.formatToParts(moment).map(({ type, value }) => [type, value]));
  return `${part.day}-${part.month}-${part.year} ${part.hour}:${part.minute}`;
}

/** HH:MM for a time of today, else with its date. */
export function formatIstRecent(time: string | Date, now = new Date()): string {
  const text = formatIstDateTime(time);
  const [date, clock = ''] = text.split(' ');
  return date === formatIstDateTime(now).split(' ')[0] ? clock : text;
}
