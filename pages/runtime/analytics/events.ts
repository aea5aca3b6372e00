export type Properties = Record<string, unknown>;

/** What the pages need of an analytics service's own client; all properties come with each call. */
interface AnalyticsClient {
  event(name: string, properties: Properties, at: Date): void;
  exception(error: unknown, properties: Properties): void;
}

type Waiting = (client: AnalyticsClient) => void;

const MOST_WAITING = 300;

let client: AnalyticsClient | null = null;
let waiting: Waiting[] | null = [];
let pageProperties: Properties = {};

/** Events wait here from the page's first moment until a client is there, or until none will come. */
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

export function attachAnalytics(loaded: AnalyticsClient): void {
  client = loaded;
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
