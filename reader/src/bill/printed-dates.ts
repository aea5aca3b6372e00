import { dateOfParts, twoDigits } from '@zarvo/values/calendar-date';

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const DAY =
  /(?<!\d)(\d{1,2})(?:[-/. ]{0,2}([a-z]{3,9})[-/., ]{0,2}|[-/. ]{1,2}(\d{1,2})[-/. ]{1,2})(\d{4}|\d{2})(?!\d)/i;
const YEAR_FIRST = /(?<!\d)(20\d\d)[-/.](\d{1,2})[-/.](\d{1,2})(?!\d)/;
const MONTH = /(?<![\d/.-])(\d{1,2}|[a-z]{3,9})[-/. ]{0,2}(\d{4}|\d{2})(?!\d)/i;
/** The stroke between month and year read as a digit. */
const MONTH_AND_STROKE = /^(0[1-9]|1[0-2])[17](\d\d)$/;
/** Of Oct and Nov. */
const MISREAD_O = /0(?=ct)|(?<=n)0(?=v)/i;

/** The first date in the text, as YYYY-MM-DD, the day before the month as everywhere in India. */
export function readDay(printed: string): string {
  const text = printed.replace(MISREAD_O, 'O');
  const [, first, month, last] = YEAR_FIRST.exec(text) ?? [];
  if (first) return dateOfParts(Number(first), Number(month), Number(last)) ?? '';
  const [, day, word, number = '', year = ''] = DAY.exec(text) ?? [];
  return dateOfParts(fullYear(year), monthOf(word ?? number), Number(day)) ?? '';
}

/** As YYYY-MM-DD, or YYYY-MM where there is no day, which batches mostly go without. */
export function readMonthOrDay(printed: string): string {
  const text = printed.replace(MISREAD_O, 'O');
  const day = readDay(text);
  if (day) return day;
  const [, word = '', year = ''] = MONTH_AND_STROKE.exec(text) ?? MONTH.exec(text) ?? [];
  const month = monthOf(word);
  return month >= 1 && month <= 12 && fullYear(year) >= 2000 ? `${fullYear(year)}-${twoDigits(month)}` : '';
}

function monthOf(word: string): number {
  return /^\d+$/.test(word) ? Number(word) : MONTHS.indexOf(word.slice(0, 3).toLowerCase()) + 1;
}

/** Neither a bill that is entered now nor its goods are older. */
const EARLIEST = 2015;

/** 0, which no date has, for a year that can't be: its digits were misread. */
function fullYear(year: string): number {
  const full = year.length === 2 ? 2000 + Number(year) : Number(year);
  return full >= EARLIEST && full < 2100 ? full : 0;
}
