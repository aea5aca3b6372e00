/** What pages and the desktop process tell the product's own receiver, in a JSON list. */
export interface UsageMessage {
  event: string;
  /** In UTC. */
  at: string;
  user: { id: string; email: string } | null;
  /** Who and what it is about, such as the store: kind to id and properties. */
  groups: Record<string, { id: string; properties: Record<string, unknown> }>;
  properties: Record<string, unknown>;
}
