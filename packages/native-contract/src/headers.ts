// The names of all headers of our own, on requests to the engine and the control service and on their answers.

/** On requests: who asks, as Base64 of a JSON object. */
export const ACTOR_HEADER = 'X-Zarvo-Actor';
/** On requests: the unlock that a typed admin PIN gave. */
export const ADMIN_UNLOCK_HEADER = 'X-Zarvo-Admin-Unlock';
/** On requests to the engine: the user's sign-in, for what the books ask of other services as this account. */
export const CONTROL_TOKEN_HEADER = 'X-Zarvo-Control-Token';
export const DEVICE_ID_HEADER = 'X-Zarvo-Device-ID';
export const DEVICE_SECRET_HEADER = 'X-Zarvo-Device-Secret';
/** On answers of the engine: `DatedTables`. An unchanged one says only as of when, since its tables are unchanged, too. */
export const READ_FROM_HEADER = 'X-Zarvo-Read-From';
/** On requests that the main device passes on: "gzip" where the other device takes a compressed answer. */
export const RELAY_ACCEPT_HEADER = 'X-Zarvo-Relay-Accept';
/** On answers to these: "gzip" where they are compressed. */
export const RELAY_ENCODING_HEADER = 'X-Zarvo-Relay-Encoding';
/** On requests that the main device passes on: the job's id. Without it the engine takes them for this computer's own. */
export const RELAY_JOB_HEADER = 'X-Zarvo-Relay-Job';
/** On answers: which earlier request this one has repeated. */
export const REPEAT_OF_HEADER = 'X-Zarvo-Repeat-Of';
/** On changes of the books: sent again under the same id, a change is made once. */
export const REQUEST_ID_HEADER = 'X-Zarvo-Request-ID';
/** On answers to another device's requests: what became of the save, as a `SaveWord`. Older services leave it out. */
export const SAVE_HEADER = 'X-Zarvo-Save';
/** On requests to the engine: the secret of this start, which nobody else on the computer knows. */
export const RUNTIME_SECRET_HEADER = 'X-Zarvo-Runtime-Secret';

/** Reads one of them where a message has come: there Node.js has put all names into small letters. */
export function headerOf<Value>(headers: { [name: string]: Value }, name: string): Value | undefined {
  return headers[name.toLowerCase()];
}
