import type { RememberedAuthority } from '@zarvo/native-contract/authority';
import { parseBuildInfo } from '@zarvo/native-contract/build-record';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { RequestFailure } from '@zarvo/service/request-failure';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import type { ControlCall, EngineCall, NativeHost } from './native-host';
import type { PhoneEnvironment, ZarvoHostPlugin } from './phone-plugin';

/** Where the page keeps short texts: its local storage. */
export interface TextStore {
  getItem(key: string): string | null;
  setItem(key: string, text: string): void;
}

/** A phone as the controller needs it. It has no printer list and prints nothing without its own dialog. */
export function phoneHost(
  plugin: ZarvoHostPlugin,
  environment: PhoneEnvironment,
  texts: TextStore,
  progress: (progress: OperationProgress) => void,
): NativeHost {
  const { buildInfo, platform, controlUrl, deviceLabel } = environment;
  const build = buildInfo ? parseBuildInfo(buildInfo) : null;
  const authorityKey = (storeId: string) => `zarvo.authority.${storeId}`;
  let hasAccount = false;
  return {
    platform,
    controlUrl,
    deviceLabel,
    get hasAccount() {
      return hasAccount;
    },
    build: async () => build,
    setSession: async token => {
      await plugin.setSession({ token });
      hasAccount = token !== '';
    },
    getDevice: async storeId => (await plugin.getDevice({ storeId })).device,
    registerDevice: (storeId, label, replace) => plugin.registerDevice({ storeId, label, replace }),
    control: async <Answer>(path: string, { signal, quietMs, ...call }: ControlCall = {}) => {
      const answer = plugin.control({ path, ...call }).catch(error => {
        throw controlFailure(error);
      });
      // The plugin doesn't tell how much has come yet.
      const late = quietMs ? [AbortSignal.timeout(quietMs)] : [];
      const ended = AbortSignal.any([...(signal ? [signal] : []), ...late]);
      return (await unlessEnded(answer, ended)).value as Answer;
    },
    prepare: async year => {
      await plugin.prepare(year);
      // The plugin backs up first what it replaces, and says nothing more of it.
      return year.primary && year.replace;
    },
    keepsBooks: async (year, epoch) => {
      const { copy } = await plugin.installedCopy(year);
      return copy?.writable === true && copy.epoch === epoch;
    },
    installedCopy: async year => (await plugin.installedCopy(year)).copy,
    start: start => plugin.start(start),
    stop: () => plugin.stop(),
    local: async <Answer>(path: string, call: EngineCall = {}) =>
      (await plugin.local({ path, ...call })).value as Answer,
    upload: (year, epoch, final) => plugin.upload({ ...year, epoch, final }),
    relay: job => plugin.relay({ job }),
    connection: year => plugin.connection(year),
    rememberAuthority: async (storeId, authority) =>
      texts.setItem(authorityKey(storeId), JSON.stringify(authority)),
    rememberedAuthority: async storeId =>
      readJson(texts.getItem(authorityKey(storeId)) ?? '') as RememberedAuthority | null,
    progress,
  };
}

/** The plugin tells the service's refusals by their code; whatever else fails means that no answer came. */
function controlFailure(error: unknown): RequestFailure {
  const { code, data, message } = isRecord(error) ? error : {};
  const [, status = 0] = /^HTTP_(\d{3})$/.exec(String(code)) ?? [];
  const reason = isRecord(data) && typeof data.reason === 'string' ? data.reason : undefined;
  return new RequestFailure(typeof message === 'string' ? message : String(error), Number(status), reason);
}

/** Nothing calls back what the plugin has begun: an answer that comes later is dropped. */
function unlessEnded<Answer>(answer: Promise<Answer>, signal: AbortSignal): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const end = () => reject(new RequestFailure('Nobody waits for the answer any more.', 0));
    signal.addEventListener('abort', end, { once: true });
    if (signal.aborted) end();
    answer.then(resolve, reject).finally(() => signal.removeEventListener('abort', end));
  });
}
