// Days of the calendar are texts, YYYY-MM-DD, and compare as such. Without a time they have no time zone, so they
// are counted in UTC.

export function dateOfParts(year: number, month: number, day: number): string | null {
  if (year < 1000 || year > 9999 || month < 1 || month > 12 || day < 1 || day > daysInMonth(year, month))
    return null;
  return [year, twoDigits(month), twoDigits(day)].join('-');
}

export function splitDate(date: string): [year: number, month: number, day: number] {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  return [year, month, day];
}

export function isCalendarDate(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && dateOfParts(...splitDate(text)) === text;
}

export function daysInMonth(year: number, month: number): number {
  return new Date(Date.UTC(year, month, 0)).getUTCDate();
}

export function addDays(date: string, days: number): string {
  const [year, month, day] = splitDate(date);
  return new Date(Date.UTC(year, month - 1, day + days)).toISOString().slice(0, 10);
}

export function laterDate(a: string, b?: string | null): string {
  return b && b > a ? b : a;
}

/** An empty date is no bound. */
export function clampDate(date: string, min: string, max: string): string {
  if (max && date > max) return max;
  return min && date < min ? min : date;
}

/** 1 from a day to the next. */
export function daysBetween(from: string, to: string): number {
  return (Date.parse(to) - Date.parse(from)) / 86_400_000;
}

/** The same day of another month, or that month's last day where it is shorter. */
export function addMonths(date: string, months: number): string | null {
  const [year, month, day] = splitDate(date);
  const count = year * 12 + month - 1 + months;
  const [newYear, newMonth] = [Math.floor(count / 12), (count % 12) + 1];
  return dateOfParts(newYear, newMonth, Math.min(day, daysInMonth(newYear, newMonth)));
}

export function twoDigits(number: number): string {
  return String(number).padStart(2, '0');
}
