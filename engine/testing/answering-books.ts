import type { BooksDatabase } from '@zarvo/service/database';
import type { HttpAnswer } from '@zarvo/service/http-message';
import { routeFinder } from '@zarvo/service/routes';
import type { Area } from '../src/area';
import { OFFLINE } from '../src/outside/online';
import { Writer } from '../src/process/writer';
import { httpRequest } from './http-request';

export interface AnsweringBooks {
  /** What was written was checked, logged and done as a whole; a refusal is thrown. */
  // biome-ignore lint/suspicious/noExplicitAny: a test reads what it expects.
  write(method: 'POST' | 'PUT' | 'PATCH' | 'DELETE', path: string, body?: unknown): Promise<any>;
  // biome-ignore lint/suspicious/noExplicitAny: a test reads what it expects.
  read(path: string): Promise<any>;
}

/** Books that answer requests in this process as the engine's threads do. */
export function answeringBooks(
  database: BooksDatabase,
  areas: Area[],
  now = new Date(),
  online = OFFLINE,
): AnsweringBooks {
  const routes = areas.flatMap(area => area.writes ?? []);
  const writer = new Writer({ database, routes, now: () => now, online });
  const find = routeFinder(areas.flatMap(area => area.reads ?? []));
  let requests = 0;
  return {
    async write(method, path, body) {
      requests++;
      const headers = { 'x-zarvo-request-id': `request-${requests}` };
      return content(await writer.write(httpRequest(method, fullPath(path), body, headers)));
    },
    async read(path) {
      const request = httpRequest('GET', fullPath(path));
      const { route, parameters } = find('GET', request.url);
      return content(
        await route.answer(request, parameters, { database, now, unlocks: writer.unlocks, online }),
      );
    },
  };
}

function content({ headers, body }: HttpAnswer): unknown {
  const text = new TextDecoder().decode(body);
  if (!text) return null;
  return headers['content-type']?.includes('json') ? JSON.parse(text) : text;
}

function fullPath(path: string): string {
  return path.startsWith('/') ? path : `/api/zarvo/${path}`;
}
