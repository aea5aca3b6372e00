/** A request of another device, handed to the main device by the control service. */
export interface RelayJob {
  id: string;
  epoch: number;
  ledger_id: string;
  method: string;
  /** Path and query of the engine's request. */
  path: string;
  /** Base64; absent for none. */
  body?: string;
  content_type?: string;
  accept_encoding?: string;
  request_id?: string;
  actor?: RelayActor;
  wait_ms?: number;
}

/** Filled by the control service, never by the sender. */
export interface RelayActor {
  name?: string;
  email?: string;
  device?: string;
  ip?: string;
  /** The sender's unlock of the admin PIN; it is never logged. */
  admin_unlock?: string;
}

/** The engine's answer on its way back. */
export interface RelayResult {
  status: number;
  content_type: string;
  /** Base64. */
  body: string;
  repeat_of?: string;
  content_encoding?: 'gzip';
}
