import { signInPath } from '@zarvo/native-contract/online/sign-in-path';
import { readBuild } from '@zarvo/native-contract/runtime';
import type { BodyRoom } from '@zarvo/service/body-room';
import { type HttpAnswer, type HttpRequest, jsonAnswer, pathOf } from '@zarvo/service/http-message';
import { type Caller, type HttpService, startHttpServer } from '@zarvo/service/http-server';
import { Refusal } from '@zarvo/service/refusal';
import { pathSegments, routeFinder } from '@zarvo/service/routes';
import { serveUI } from '@zarvo/service/serve-ui';
import type { StorageSentences } from '@zarvo/service/storage-refusal';
import { compressed } from './compressed';
import { type Descriptor, fileAnswer, pageWith } from './online-pages';
import { type OnlineContext, onlineRoutes } from './online-routes';
import { bookAddress, readFromEngine } from './read-books';
import { findReadable, NOT_READABLE, type ReadableBackup } from './readable-books';
import { findSession, requireSession } from './session';

interface OnlineServerOptions {
  host: string;
  port: number;
  /** The built pages. */
  pages: string;
  storage: StorageSentences;
  room: BodyRoom;
  failed(error: unknown, request: HttpRequest): void;
}

/** Serves the pages in any browser, with the books as they were at a backup. */
export function startOnlineServer(
  context: OnlineContext,
  { pages, ...options }: OnlineServerOptions,
): Promise<HttpService> {
  const findRoute = routeFinder(onlineRoutes);
  const serve = serveUI(pages);

  const answer = async (request: HttpRequest, caller: Caller): Promise<HttpAnswer> => {
    const [, area, backup = '', inner] = pathSegments(request.url);
    if (area === 'app' && (inner === 'api' || inner === 'apis')) return readBooks(request, backup, caller);
    return (await fileAnswer(serve, pathOf(request.url))) ?? showPage(request, area, backup);
  };

  /** Answers from a backup's books, and asks each time whether the reader may still see them. */
  const readBooks = async (request: HttpRequest, id: string, caller: Caller) => {
    const { control, snapshots } = context;
    const address = bookAddress(request, `/app/${id}`);
    const reader = findSession(control, request);
    const backup = reader && findReadable(control, reader, id);
    if (!backup) {
      // A bill that is opened for printing has a tab of its own, which leads on as any other does.
      if (request.headers.accept?.startsWith('text/html')) return showPage(request, 'app', id);
      requireSession(control, request);
      // This is no 404: by that the books themselves tell of a record that they don't have.
      throw new Refusal(410, NOT_READABLE);
    }
    // The engine would name its own build, which is that of the shops' computers, as if this were the desktop.
    if (address === readBuild.path) return jsonAnswer(200, context.build);
    return snapshots.read(backup, reader, engine => readFromEngine(engine, request.method, address, caller));
  };

  const showPage = async (request: HttpRequest, area: string | undefined, id: string) => {
    const page = await serve('/index.html');
    if (!page) throw new Error('The pages have not been built.');
    if (area !== 'app' || !id) return pageWith(page, { mode: 'online_launcher' });
    const signIn = findSession(context.control, request);
    if (!signIn) {
      return { status: 303, headers: { location: signInPath(request.url) }, body: new Uint8Array() };
    }
    const backup = findReadable(context.control, signIn, id);
    if (backup) return pageWith(page, descriptorOf(backup));
    // The page finds out by itself that this backup can't be read, and leads to those that can.
    return pageWith(page, { mode: 'snapshot_readonly', backupId: id }, 404);
  };

  return startHttpServer({
    ...options,
    origins: [],
    admit: request => {
      const [, area] = pathSegments(request.url);
      if (area !== 'api') {
        return {
          maxBodyBytes: 0,
          holder: (area === 'app' && findSession(context.control, request)?.account.id) || null,
          answer: async caller => compressed(request, await answer(request, caller)),
        };
      }
      const { route, parameters } = findRoute(request.method, request.url);
      return {
        maxBodyBytes: route.endpoint.maxBodyBytes,
        answer: async () => compressed(request, await route.answer(request, parameters, context)),
      };
    },
  });
}

function descriptorOf(backup: ReadableBackup): Descriptor {
  return {
    mode: 'snapshot_readonly',
    storeId: backup.store_id,
    ledgerId: backup.ledger_id,
    backupId: backup.id,
    capturedAt: backup.captured_at,
    businessName: backup.store_name,
    gstin: backup.gstin,
    fyStart: backup.fy_start,
    fyEnd: backup.fy_end,
    kind: backup.kind,
    source: backup.source,
  };
}
