import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { isRecord } from '@zarvo/values/record';
import { decodeResult } from './answer-relay';
import type { Year } from './native-host';

/** What counts as a new document. */
const CREATE_ROUTES: readonly [path: RegExp, kind: ForwardedSave['kind']][] = [
  [/^\/api\/zarvo\/(outward-invoice|inward-invoice|multi-invoice\/[^/]+)$/, 'invoice'],
  [/^\/api\/zarvo\/(notes|other-purchases|other-sales)$/, 'note'],
  [/^\/api\/zarvo\/accounting-vouchers$/, 'voucher'],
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
  const [, kind] = CREATE_ROUTES.find(([pattern]) => pattern.test(address)) ?? [];
  if (!kind) return null;
  const ids = savedDocumentIds(kind, readAnswer(result));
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

function readAnswer(result: RelayResult): unknown {
  try {
    return decodeResult(result);
  } catch {
    return null;
  }
}
