const IDENTIFIER = /^[A-Za-z0-9_-]{1,100}$/;
const RECORD_ID = /^[a-z0-9]{15}$/;

/** Stores, ledgers, tabs, devices, accounts, backups and jobs: safe in a path and as a file name. */
export function isIdentifier(value: unknown): value is string {
  return typeof value === 'string' && IDENTIFIER.test(value);
}

/** The id of a record of the books. */
export function isRecordId(value: unknown): value is string {
  return typeof value === 'string' && RECORD_ID.test(value);
}
