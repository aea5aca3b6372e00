export type Properties = Record<string, unknown>;

export interface AnalyticsUser {
  id: string;
  email: string;
}

/** Who and what the events are about, such as the store: kind to id and properties. */
export type AnalyticsGroups = Record<string, { id: string; properties: Properties }>;

/** What the pages need of an analytics service's own client; all properties come with each call. */
export interface AnalyticsClient {
  event(name: string, properties: Properties, at: Date): void;
  exception(error: unknown, properties: Properties): void;
  /** Tells whose events follow; null once nobody is signed in any more. */
  identify(user: AnalyticsUser | null): void;
  setGroups(groups: AnalyticsGroups): void;
}

type Waiting = (client: AnalyticsClient) => void;

const MOST_WAITING = 300;

let client: AnalyticsClient | null = null;
let waiting: Waiting[] | null = [];
let pageProperties: Properties = {};
let user: AnalyticsUser | null = null;
let groups: AnalyticsGroups = {};

/** Sends an event. Events wait here from the page's first moment until a client is there, or until none will come. */
export function track(name: string, properties: Properties = {}): void {
  const known = { ...pageProperties, ...properties };
  const at = new Date();
  hand(ready => ready.event(name, known, at));
}

export function captureException(error: unknown, properties: Properties = {}): void {
  const known = { ...pageProperties, ...properties };
  hand(ready => ready.exception(error, known));
}

/** Sets what goes with every event from now on; a property without a value is taken away. */
export function setAnalyticsProperties(properties: Properties): void {
  pageProperties = Object.fromEntries(
    Object.entries({ ...pageProperties, ...properties }).filter(([, value]) => value !== undefined),
  );
}

export function identifyUser(next: AnalyticsUser | null): void {
  if (next?.id === user?.id) return;
  user = next?.id ? next : null;
  client?.identify(user);
}

export function setAnalyticsGroup(kind: string, id: string | null, properties: Properties = {}): void {
  const { [kind]: _, ...others } = groups;
  groups = id ? { ...others, [kind]: { id, properties } } : others;
  client?.setGroups(groups);
}

export function attachAnalytics(loaded: AnalyticsClient): void {
  client = loaded;
  if (user) client.identify(user);
  client.setGroups(groups);
  for (const send of waiting ?? []) send(client);
  waiting = null;
}

export function dropAnalyticsQueue(): void {
  waiting = null;
}

function hand(send: Waiting): void {
  if (client) send(client);
  else if (waiting && waiting.length < MOST_WAITING) waiting.push(send);
}
