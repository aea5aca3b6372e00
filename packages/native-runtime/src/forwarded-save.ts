import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { isRecord } from '@zarvo/values/record';
import { decodeResult } from './answer-relay';
import type { Year } from './native-host';

type FindIds = (answer: Record<string, unknown>) => unknown;

const inData =
  (name: string): FindIds =>
  ({ data }) =>
    isRecord(data) ? data[name] : undefined;

/** What counts as a new document, and where the books' answer names it. */
const CREATE_ROUTES: readonly [path: RegExp, kind: ForwardedSave['kind'], ids: FindIds][] = [
  [/^\/api\/zarvo\/outward-invoice$/, 'invoice', inData('invoiceID')],
  [/^\/api\/zarvo\/multi-invoice\/[^/]+$/, 'invoice', inData('invoiceIDs')],
  [/^\/api\/zarvo\/inward-invoice$/, 'invoice', ({ invoiceID }) => invoiceID],
  [/^\/api\/zarvo\/(notes|other-purchases|other-sales)$/, 'note', ({ data }) => data],
  [/^\/api\/zarvo\/accounting-vouchers$/, 'voucher', ({ data }) => data],
];

/** What another device has just saved here, for the user at this one. Null for all else, repeats included. */
export function forwardedSave(
  { storeId, ledgerId }: Year,
  job: RelayJob,
  result: RelayResult,
): ForwardedSave | null {
  const { actor, method, path } = job;
  const isSaved = result.status >= 200 && result.status <= 299 && result.repeat_of === undefined;
  if (!isRecord(actor) || method !== 'POST' || !isSaved) return null;
  const [address = ''] = path.split('?');
  const [, kind, findIds] = CREATE_ROUTES.find(([pattern]) => pattern.test(address)) ?? [];
  const answer = readAnswer(result);
  if (!kind || !findIds || !answer) return null;
  const ids = [findIds(answer)].flat().filter(id => typeof id === 'string' && id !== '') as string[];
  if (ids.length === 0) return null;
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const { name, email, device } = actor;
  return {
    storeId,
    ledgerId,
    kind,
    ids,
    actor: { name: text(name), email: text(email), device: text(device) },
  };
}

function readAnswer(result: RelayResult): Record<string, unknown> | null {
  try {
    const answer = decodeResult(result);
    return isRecord(answer) ? answer : null;
  } catch {
    return null;
  }
}
