import { totalmem } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { EngineProgram } from '@zarvo/native-runtime/engine-program';
import { BodyRoom } from '@zarvo/service/body-room';
import { type HttpRequest, pathOf } from '@zarvo/service/http-message';
import { type HttpService, startHttpServer } from '@zarvo/service/http-server';
import { LastFailure } from '@zarvo/service/last-failure';
import { Refusal } from '@zarvo/service/refusal';
import { routeFinder } from '@zarvo/service/routes';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { type StorageSentences, sentencesAbout, storageTrouble } from '@zarvo/service/storage-refusal';
import { TryLimit } from './accounts/try-limit';
import { BackupLoad } from './backups/backup-load';
import { WholeChecks } from './backups/whole-checks';
import type { ReadPhotos } from './bill-reader/bill-reader';
import { ReaderProcess } from './bill-reader/reader-process';
import { BUILD } from './build';
import { makeYearApart, YearTurn } from './companies/year-turn';
import type { Control } from './control';
import { requireFewValues } from './few-values';
import { settlePortalLogins } from './gst-portal/gst-portal';
import { startOnlineServer } from './online/online-server';
import { Snapshots } from './online/snapshots';
import { watchOpenFiles } from './open-files';
import { portalFile } from './records/file-place';
import { RecordsFolder } from './records/records-folder';
import { Relay } from './relay/relay';
import type { RelayWaits } from './relay/year-relay';
import { controlRoutes } from './routes';
import { ownerOf } from './stores';
import { deleteOutdated } from './upkeep';

export interface ControlServiceOptions {
  /** Holds everything that the service keeps. */
  dataFolder: string;
  /** A file outside that folder, for a copy of accounts, companies and devices. */
  recordsCopy?: string;
  host?: string;
  /** 0 takes any free port. */
  port?: number;
  /** Where pages come from that may read the answers in a browser. */
  pageOrigins?: string[];
  now?: () => number;
  leaseMs?: number;
  lockPatienceMs?: number;
  /** How soon accounts that can't be read are tried again. */
  retryMs?: number;
  relayWaits?: Partial<RelayWaits>;
  /** The folder that the processes and pages were built into; when left out, the one in which this process lies. */
  resources?: string;
  /** The online edition, under an origin of its own. */
  online?: OnlineEdition | null;
  readPhotos?: ReadPhotos;
  billReadPaise?: number;
  /** How much the bodies of all requests may hold in memory; a quarter of it unless set. */
  mostHeldBytes?: number;
  /** Whether this is a shop's own service, on the computer that it works at. */
  endsWithParent?: boolean;
}

export interface OnlineEdition {
  port: number;
  /** The address under which browsers reach the online edition; its own where no proxy stands before it. */
  origin?: string;
  mostOpen?: number;
}

export interface ControlService {
  origin: string;
  /** What the calls work with, for tests that look behind them. */
  control: Control;
  /** 0 without an online edition. */
  onlinePort: number;
  /** Whether the copy of the accounts has all that they have. */
  readonly hasRecordsCopy: boolean;
  /** Installs the packages that read photos, unless they are there. */
  installReader(): Promise<void>;
  close(): Promise<void>;
}

/** A service before this one, left without its parent, ends by itself within a second or two. */
const LOCK_PATIENCE_MS = 10_000;
/**
 * A call waits so long for a database that another process writes to. Everybody waits meanwhile, and callers repeat by
 * themselves what is refused for this.
 */
const BUSY_PATIENCE_MS = 200;

/** The start waits so long for the records before it answers: large backups of an older version take their time. */
const OPENING_PATIENCE_MS = 3_000;
const RETRY_MS = 5_000;

/**
 * What is said of the service's storage: the sentences of a shop's engine, which speak of its books, wouldn't help
 * here.
 */
export const ABOUT_ACCOUNTS: StorageSentences = {
  ...sentencesAbout('the accounts and backups'),
  damaged:
    'The accounts of this service are damaged. They come back from their copy when the service is started again.',
};

/** Built, this process lies in a folder beside the engine's and the pages'. */
const RESOURCES = fileURLToPath(new URL('..', import.meta.url));

const MINUTE_MS = 60_000;
const UPKEEP_EVERY_MS = 10 * MINUTE_MS;
/** The window and the books of whoever has just switched his computer on come first. */
const YEARS_AFTER_START_MS = MINUTE_MS;
/** Shops behind one address of their network's provider count together. */
const MOST_WRONG_PASSWORDS = { ofNetwork: 100, forOneEmail: 10 };
const MOST_NEW_ACCOUNTS = 20;
/** A shop's own service has no sign-ins of others to keep the disk free for. */
const LEFT_BY_DEVICES_MEGABYTES = { ofMany: 512, ofOneShop: 50 };

export async function startControlService(options: ControlServiceOptions): Promise<ControlService> {
  const { dataFolder, host = '127.0.0.1', now = Date.now, resources = RESOURCES } = options;
  const leaseMs = options.leaseMs ?? 60_000;
  const folder = new RecordsFolder({
    folder: dataFolder,
    copy: options.recordsCopy ?? null,
    busyPatienceMs: BUSY_PATIENCE_MS,
    lockPatienceMs: options.lockPatienceMs ?? LOCK_PATIENCE_MS,
    retryMs: options.retryMs ?? RETRY_MS,
    leasesUntil: () => new Date(now() + leaseMs).toISOString(),
  });
  await folder.lock();
  await Promise.race([folder.open(), pause(OPENING_PATIENCE_MS, null, { ref: false })]);

  const wrongPasswords = (most: number) =>
    new TryLimit({ most, windowMs: 15 * MINUTE_MS, of: 'wrong passwords', now });
  const reader = new ReaderProcess({ folder: join(resources, 'reader') });
  const control: Control = {
    get database() {
      return folder.records.database;
    },
    get pages() {
      return folder.records.pages;
    },
    now,
    leaseMs,
    scratch: folder.scratch,
    portalSettings: portalFile(dataFolder),
    passwordTries: {
      byNetwork: wrongPasswords(MOST_WRONG_PASSWORDS.ofNetwork),
      byNetworkAndEmail: wrongPasswords(MOST_WRONG_PASSWORDS.forOneEmail),
    },
    newAccounts: new TryLimit({ most: MOST_NEW_ACCOUNTS, windowMs: 60 * MINUTE_MS, of: 'new accounts', now }),
    relay: new Relay(options.relayWaits),
    backupLoad: new BackupLoad(),
    leftByDevicesBytes:
      LEFT_BY_DEVICES_MEGABYTES[options.endsWithParent ? 'ofOneShop' : 'ofMany'] * 1024 * 1024,
    longAnswers: new SerialQueue(),
    wholeChecks: new WholeChecks(now),
    billReader: {
      readPhotos: options.readPhotos ?? ((photos, known) => reader.read(photos, known)),
      pricePaise: options.billReadPaise ?? 0,
      underWay: new Map(),
    },
  };
  await settlePortalLogins(control).catch(error =>
    reportFailure('Reading whose the portal’s logins are', error),
  );
  const findRoute = routeFinder(controlRoutes);
  const { pageOrigins = [], mostHeldBytes = memoryBytes() / 4 } = options;
  const room = new BodyRoom(mostHeldBytes);
  const server = await startHttpServer({
    host,
    port: options.port ?? 0,
    origins: pageOrigins,
    room,
    admit: request => {
      refuseForeignPage(request, pageOrigins);
      const { route, parameters } = findRoute(request.method, request.url);
      const holder = folder.admit(() => {
        route.admit(control, request, parameters);
        return parameters.store ? ownerOf(control, parameters.store) : null;
      });
      return {
        maxBodyBytes: route.endpoint.maxBodyBytes,
        holder,
        answer: ({ hungUp }) => {
          if (route.endpoint.body) requireFewValues(request.body);
          return folder.answer(() => route.answer(request, parameters, { ...control, hungUp }));
        },
      };
    },
    storage: ABOUT_ACCOUNTS,
    failed: reportRequest,
  });
  const origin = originOf(host, server.port);
  const online = options.online
    ? await openOnline(control, { ...options.online, host, resources, room, controlUrl: origin })
    : null;
  const years = new YearTurn({
    control,
    make: (store, ended) =>
      makeYearApart(join(resources, 'control', 'next-year.js'), { dataFolder, store, ended }),
  });
  const makeYears = () => years.look().catch(error => reportUpkeep('Making the next year', error));
  const firstYears = setTimeout(makeYears, YEARS_AFTER_START_MS);
  firstYears.unref();
  const lookAfter = async () => {
    await folder.lookAfter();
    void makeYears();
    await deleteOutdated(control);
  };
  const openFiles = watchOpenFiles(fileURLToPath(import.meta.url));
  const upkeep = setInterval(
    () => void lookAfter().catch(error => reportUpkeep('Looking after the records', error)),
    UPKEEP_EVERY_MS,
  );
  upkeep.unref();

  return {
    origin,
    control,
    onlinePort: online?.port ?? 0,
    get hasRecordsCopy() {
      return folder.isCopied;
    },
    installReader: () => reader.install(),
    async close() {
      clearInterval(upkeep);
      clearTimeout(firstYears);
      await years.close();
      control.backupLoad.close();
      openFiles.close();
      reader.close();
      await online?.close();
      await server.close();
      await folder.close();
    },
  };
}

async function openOnline(
  control: Control,
  {
    port,
    origin,
    mostOpen,
    host,
    resources,
    room,
    controlUrl,
  }: OnlineEdition & { host: string; resources: string; room: BodyRoom; controlUrl: string },
): Promise<HttpService> {
  const program = new EngineProgram(resources, process.env);
  const snapshots = new Snapshots({ control, controlUrl, program, ...(mostOpen && { mostOpen }) });
  const context = { control, snapshots, origin: origin ?? '', build: BUILD };
  const server = await startOnlineServer(context, {
    host,
    port,
    pages: join(resources, 'ui'),
    storage: ABOUT_ACCOUNTS,
    room,
    failed: reportRequest,
  });
  context.origin ||= originOf(host, server.port);
  return {
    port: server.port,
    async close() {
      await server.close();
      await snapshots.close();
    },
  };
}

/**
 * Refuses calls of foreign pages. These couldn't read the answers, but try passwords all the same, until their owner
 * has to wait.
 */
function refuseForeignPage({ headers: { origin } }: HttpRequest, known: string[]): void {
  if (origin && !known.includes(origin)) throw new Refusal(403, 'Open Zarvo at its own address.');
}

/** What this computer has, or the container in which the service runs: without one, that is told as 0 or as far more. */
function memoryBytes(): number {
  return Math.min(totalmem(), process.constrainedMemory() || totalmem());
}

function originOf(host: string, port: number): string {
  return `http://${host.includes(':') ? `[${host}]` : host}:${port}`;
}

function reportRequest(error: unknown, request: HttpRequest): void {
  reportFailure(`${request.method} ${pathOf(request.url)}`, error);
}

/** Records that can't be read refuse all work, which was told when they were tried. */
function reportUpkeep(work: string, error: unknown): void {
  if (!(error instanceof Refusal)) reportFailure(work, error);
}

const lastFailure = new LastFailure();

function reportFailure(work: string, error: unknown): void {
  const trouble = storageTrouble(error);
  if (trouble === 'full' && lastFailure.isSame(trouble)) return;
  console.error(`${work} failed:`, error);
}
