const IDENTIFIER = /^[A-Za-z0-9_-]{1,100}$/;
const RECORD_ID = /^[a-z0-9]{15}$/;
const REQUEST_ID = /^[A-Za-z0-9_-]{8,64}$/;

/** Stores, ledgers, tabs, devices, accounts, backups and jobs: safe in a path and as a file name. */
export function isIdentifier(value: unknown): value is string {
  return typeof value === 'string' && IDENTIFIER.test(value);
}

/** The id of a record of the books. */
export function isRecordId(value: unknown): value is string {
  return typeof value === 'string' && RECORD_ID.test(value);
}

export function isSha256(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);
}

/** What a change of the books goes by, however often it is sent. */
export function isRequestId(value: string): boolean {
  return REQUEST_ID.test(value);
}
