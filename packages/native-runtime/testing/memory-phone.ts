/*
 * Plays the phone's application for tests, with the books held as an array of voucher names. Books
 * go from a backup through prepare to start, grow by relayed POST requests, and are copied into a
 * new backup by upload. Control, session and device calls go on to a FakeHost, which scripts the
 * answers and keeps its own record.
 */
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { RelayJob } from '@zarvo/native-contract/relay-job';
import { toBase64 } from '@zarvo/values/base64';
import type { YearPreparation } from '../src/native-host';
import type { ZarvoHostPlugin } from '../src/phone-plugin';
import { BACKUP, FakeHost } from './fake-host';

/**
 * A parameter of type never lets listeners for different kinds of notice share one map; tell()
 * must cast in return.
 */
type Listener = (notice: never) => void;

/** A phone's application whose books are a list of vouchers in memory. The control service behind it is a script. */
export class MemoryPhone implements ZarvoHostPlugin {
  readonly service = new FakeHost();
  /** What the service has been asked, with its body. */
  readonly posted: { path: string; body: unknown }[] = [];
  /**
   * FakeHost names a backup after the end of the path asked for, so a request for the latest one
   * leads to this key. An upload doesn't change it.
   */
  readonly backups = new Map<string, readonly string[]>([['latest', ['opening']]]);
  readonly listeners = new Map<string, Listener[]>();
  /** What it was asked to print or to save. */
  readonly outputs: unknown[] = [];
  /** Null before a year is installed. */
  books: string[] | null = null;
  isRunning = false;

  constructor(readonly platform = 'android') {}

  async getEnvironment() {
    const buildInfo = JSON.stringify({ product: 'engine', version: '1.4.2' });
    return { platform: this.platform, controlUrl: 'https://control.test', deviceLabel: 'Phone', buildInfo };
  }
  async addListener(event: string, listener: Listener) {
    // Builds a new array, so a listener added while tell() runs isn't called in that round.
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener]);
  }
  async setSession({ token }: { token: string }) {
    this.service.setSession(token);
  }
  async getDevice() {
    return { device: await this.service.getDevice() };
  }
  registerDevice({ storeId, label, replace }: { storeId: string; label: string; replace: boolean }) {
    return this.service.registerDevice(storeId, label, replace);
  }
  async control({ path, ...call }: Parameters<ZarvoHostPlugin['control']>[0]) {
    // Noted before the service answers, so a POST that it refuses is listed too.
    if (call.method === 'POST') this.posted.push({ path, body: call.body });
    return { value: await this.service.control(path, call) };
  }
  async prepare({ backup, replace }: YearPreparation) {
    // Installed books stay unless replacing is asked for, even when empty, since an empty array is
    // truthy. An unknown backup id installs an empty list. The copy keeps later vouchers out of
    // the backup.
    if (!this.books || replace) this.books = [...(this.backups.get(backup.id) ?? [])];
  }
  async installedCopy() {
    return { copy: null };
  }
  async start() {
    if (!this.books) throw new Error('No books are installed');
    this.isRunning = true;
    return { baseUrl: 'http://127.0.0.1:4100', secret: 'secret' };
  }
  async stop() {
    // The books stay, so start() works again without another prepare().
    this.isRunning = false;
  }
  async local({ path, ...call }: Parameters<ZarvoHostPlugin['local']>[0]) {
    // Answered by the FakeHost's engine, whatever `books` and `isRunning` say.
    return { value: await this.service.local(path, call) };
  }
  async upload() {
    // The map begins with one entry, so the first upload becomes "backup-1", the next "backup-2".
    const id = `backup-${this.backups.size}`;
    this.backups.set(id, [...(this.books ?? [])]);
    // biome-ignore lint/suspicious/noExplicitAny: the few fields that are read.
    return { ...BACKUP, id } as any as BackupRecord;
  }
  async relay({ job }: { job: RelayJob }) {
    if (!this.isRunning) throw new Error('its books are not open');
    // The job's id serves as the voucher: after "opening", a POST with id "a" leaves ["opening",
    // "a"] and answers "a". Other methods answer with the whole list.
    if (job.method === 'POST') this.books?.push(job.id);
    const answer = { data: job.method === 'POST' ? job.id : this.books };
    const body = toBase64(new TextEncoder().encode(JSON.stringify(answer)));
    return { status: 200, content_type: 'application/json', body };
  }
  connection() {
    return this.service.connection();
  }
  async print(request: unknown) {
    this.outputs.push(request);
  }
  async printDocument(request: unknown) {
    this.outputs.push(request);
  }
  async saveFile(file: unknown) {
    this.outputs.push(file);
  }
  async sharedFiles() {
    return { shared: null };
  }
  async readSharedFile({ id, index }: { id: string; index: number }) {
    return { data: `${id} ${index}` };
  }
  async clearSharedFiles() {}
  async savedLogin() {
    return { saved: false };
  }
  async saveLogin() {}

  /** The application tells its page. */
  tell(event: string, notice: unknown): void {
    // Calls listeners at once, in the order they were added; an event without listeners does
    // nothing.
    for (const listener of this.listeners.get(event) ?? []) listener(notice as never);
  }
}
