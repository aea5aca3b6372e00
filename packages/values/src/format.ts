import { twoDigits } from './calendar-date';
import { numberFormat } from './number-format';

const rupees = numberFormat({ style: 'currency', currency: 'INR', signDisplay: 'negative' });
const plainNumber = numberFormat({ maximumFractionDigits: 3, signDisplay: 'negative' });

const MOST_NAMES = 3;

/** ₹2,26,290.52, or 2,26,290.52 in a column that says by its title that it holds money. */
export function formatMoney(amount: number, plain = false): string {
  return plain ? plainNumber(amount) : rupees(amount);
}

/** 1 item, 1,200 items, 2 entries, 3 batches */
export function counted(count: number, one: string, many = usualPlural(one)): string {
  return `${plainNumber(count)} ${count === 1 ? one : many}`;
}

/** Urea 45kg, DAP 50kg, MOP 50kg and 4 more items */
export function firstNames(names: readonly string[], one: string): string {
  const more = names.length - MOST_NAMES;
  return names.slice(0, MOST_NAMES).join(', ') + (more > 0 ? ` and ${counted(more, `more ${one}`)}` : '');
}

/** The same for what is called by its plural: "accounts". */
export function countedOf(count: number, many: string): string {
  return counted(count, usualSingular(many), many);
}

function usualSingular(words: string): string {
  if (words.endsWith('series')) return words;
  return words
    .replace(/ies$/, 'y')
    .replace(/(?<=ch)es$/, '')
    .replace(/s$/, '');
}

function usualPlural(word: string): string {
  return `${word.replace(/(?<=[^aeiou])y$/, 'ie').replace(/ch$/, 'che')}s`;
}

/** The local calendar date as YYYY-MM-DD. */
export function isoDate(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0');
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** The local date and time as YYYY-MM-DD HH:MM:SS, a form that sorts by time. */
export function localTimestamp(date: Date): string {
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits);
  return `${isoDate(date)} ${time.join(':')}`;
}

/** The local calendar date as DD-MM-YYYY; the empty text when there is no date to show. */
export function formatDate(value: string | Date | null | undefined): string {
  if (!value) return '';
  const date = typeof value === 'string' ? readDate(value) : value;
  return Number.isNaN(date.getTime()) ? '' : isoDate(date).split('-').reverse().join('-');
}

/** A date without a time is a day of the calendar here; the platform would take it as midnight elsewhere. */
function readDate(text: string): Date {
  return new Date(/^\d{4}-\d{2}-\d{2}$/.test(text) ? `${text}T00:00` : text);
}

/** The first letter of a sentence. */
export function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** SRI RAMA traders becomes Sri Rama Traders. */
export function titleCase(text: string): string {
  return text.replace(/[\p{L}\p{N}_]\S*/gu, word => {
    const [first = ''] = word;
    return first.toUpperCase() + word.slice(first.length).toLowerCase();
  });
}

/** Without blanks at the ends, and one where several stood. */
export function singleSpaced(text: string): string {
  return text.trim().replace(/\s+/g, ' ');
}

/** As a line of its own, whatever somebody else has typed: without line breaks and other control characters. */
export function oneLine(text: string): string {
  return singleSpaced(text.replace(/\p{Cc}/gu, ' '));
}
