import type * as z from 'zod/mini';
import { Refusal } from './refusal';

// What a user reads of a value that no check takes: never the name that the code has for it.

/** What is called otherwise where it is typed. */
const LABELS: Readonly<Record<string, string>> = {
  issued_date: 'date of issue',
  posting_date: 'date',
  book_date: 'date',
  document_series: 'series',
  transaction_type: 'bill book',
  stock_batch: 'batch',
  address_1: 'street address',
  address_2: 'address line 2',
  mrp: 'MRP',
  sku: 'item code',
};
const ABBREVIATIONS = /\b(gstin|gst|hsn|igst|cgst|sgst|irn|pan|ifsc|upi|pin|mrp)\b/g;
/** Without it, a check that has no words would answer in the checker's own. */
const NO_WORDS = { error: () => '' };

type Issue = Pick<z.core.$ZodIssue, 'path' | 'message'>;

/** The value as the check gives it; a refusal in the user's words where it takes none. */
export function checked<T>(check: z.ZodMiniType<T>, value: unknown): T {
  const result = check.safeParse(value, NO_WORDS);
  if (result.success) return result.data;
  throw refusedValue(result.error.issues);
}

function refusedValue(issues: readonly Issue[]): Refusal {
  const data = issues
    .filter(({ path }) => path.length > 0)
    .map(({ path, message }) => {
      return [path.join('.'), { message: message || 'Check this value.' }] as const;
    });
  return new Refusal(400, sentenceFor(issues[0]), undefined, Object.fromEntries(data));
}

/** What a check asks of the user is a sentence already; only a bare limit needs the name of its field. */
function sentenceFor(issue: Issue | undefined): string {
  if (issue?.message.endsWith('.')) return issue.message;
  const label = fieldLabel(issue?.path ?? []);
  if (!issue || !label) return 'The request does not have the expected form.';
  if (!issue.message) return `Check the ${label}.`;
  return `${label.charAt(0).toUpperCase()}${label.slice(1)}: ${issue.message}.`;
}

/** "unit price in line 4" for lines.3.unit_price */
function fieldLabel(path: Issue['path']): string {
  const name = path.findLast(part => typeof part === 'string');
  if (typeof name !== 'string') return '';
  const words = name
    .replace(/_?id$/i, '')
    .replace(/(?<=[a-z])(?=[A-Z])/g, ' ')
    .replaceAll('_', ' ')
    .toLowerCase();
  const label = LABELS[name] ?? words.replace(ABBREVIATIONS, short => short.toUpperCase());
  // An account is made with one address.
  const line = path[0] === 'addresses' ? undefined : path.find(part => typeof part === 'number');
  return typeof line === 'number' && label ? `${label} in line ${line + 1}` : label;
}
