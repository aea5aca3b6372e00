import type { Authority, RememberedAuthority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { ControlCall, EngineCall, Installation, NativeHost } from '../src/native-host';

export const AUTHORITY: Authority = {
  epoch: 1,
  primary_device_id: 'here',
  primary_label: 'Counter',
  status: 'active',
  lease_expires_at: '2020-01-01T00:00:00.000Z',
  lease_valid: false,
  last_verified_backup_id: 'backup',
  ledgers: [{ ledger_id: 'year' }],
};

export const BACKUP = {
  id: 'backup',
  ledger_id: 'year',
  verification_status: 'verified',
  captured_at: '2026-04-03T10:00:00.000Z',
};

/** A device called "here" and a control service that says what a test wants; whatever is done is written down. */
export class FakeHost implements NativeHost {
  readonly platform = 'fake';
  readonly controlUrl = 'http://127.0.0.1:9';
  readonly deviceLabel = 'Counter';
  hasAccount = true;
  authority: Authority = AUTHORITY;
  isRegistered = true;
  remembered: RememberedAuthority | null = null;
  installed: Installation | null = null;
  keepsBooks?: NonNullable<NativeHost['keepsBooks']>;
  /** What the engine says of itself. */
  engine = { ready: true, epoch: 1 };
  /** Answers by the end of a control route; an error is thrown. The last one of a list stays. */
  readonly answers: Record<string, unknown[]> = {};
  readonly done: string[] = [];

  async build() {
    return null;
  }
  setSession(token: string) {
    this.done.push(`token ${token}`);
  }
  async getDevice() {
    return this.isRegistered ? { id: 'here', label: 'Counter' } : null;
  }
  async registerDevice(_storeId: string, label: string, replace: boolean) {
    this.done.push(`register ${label}${replace ? ' anew' : ''}`);
    return { id: 'here', label };
  }
  async control(route: string, { method = 'GET' }: ControlCall = {}) {
    const [path = ''] = route.replace('/api/control/stores/store/', '').split('?');
    if (method !== 'GET') this.done.push(path);
    const planned = this.answers[path];
    const answer = (planned && planned.length > 1 ? planned.shift() : planned?.[0]) ?? this.#usual(path);
    if (answer instanceof Error) throw answer;
    // biome-ignore lint/suspicious/noExplicitAny: each call knows what it has asked for.
    return answer as any;
  }
  async prepare({ backup, epoch, primary, replace }: Parameters<NativeHost['prepare']>[0]) {
    const manner = [primary ? 'main' : 'copy', `epoch ${epoch}`, ...(replace ? ['replacing'] : [])];
    this.done.push(`install ${backup.id} (${manner.join(', ')})`);
    return true;
  }
  async installedCopy() {
    return this.installed;
  }
  async start({ primary }: Parameters<NativeHost['start']>[0]) {
    this.done.push(`start ${primary ? 'main' : 'copy'}`);
    return { baseUrl: 'http://127.0.0.1:1', secret: 'secret' };
  }
  async stop() {
    this.done.push('stop');
  }
  async local(route: string, { body }: EngineCall = {}) {
    const name = route.replace('/api/zarvo/runtime/', '');
    if (name !== 'status') this.done.push(`engine ${name}${body ? ` ${JSON.stringify(body)}` : ''}`);
    // biome-ignore lint/suspicious/noExplicitAny: each call knows what it has asked for.
    return (name === 'status' ? this.engine : null) as any;
  }
  async upload(_year: unknown, _epoch: number, final: boolean) {
    this.done.push(final ? 'final backup' : 'backup');
    // biome-ignore lint/suspicious/noExplicitAny: the few fields that are read.
    return BACKUP as any as BackupRecord;
  }
  /** Answers other devices; a test that needs it says how. */
  relay: NativeHost['relay'] = async () => ({ status: 204, content_type: 'application/json', body: '' });
  printSilently?: NonNullable<NativeHost['printSilently']>;
  printFailedLate?: NonNullable<NativeHost['printFailedLate']>;
  async connection() {
    return { api_base_url: 'http://127.0.0.1:9/live', headers: { Authorization: 'Bearer token' } };
  }
  async rememberedAuthority() {
    return this.remembered;
  }

  #usual(path: string): unknown {
    if (path.startsWith('relay/')) return null;
    return path.startsWith('backups/') ? { ...BACKUP, id: path.replace(/.*\//, '') } : this.authority;
  }
}
