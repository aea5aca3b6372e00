/*
 * Finds the file for a request path, names its type by the extension and reads it through a store
 * that lives as long as the returned function. A kept file that changes on disk is therefore still
 * served in its old state.
 */
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { resolveUIFile } from './ui-files';

export interface PageFile {
  type: string;
  body: Buffer;
}

const KEEP_AT_MOST = 4 * 1024 * 1024;

const TYPES: { [extension: string]: string } = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.webp': 'image/webp',
  '.txt': 'text/plain; charset=utf-8',
};

/** Answers request paths from the folder of the built pages, null where there is no file. Small files are read once. */
export function serveUI(folder: string): (path: string) => Promise<PageFile | null> {
  // Keyed by the file found, not by the path asked for: all screen addresses share one entry for
  // the application's page.
  const kept = new Map<string, Promise<Buffer>>();

  const read = async (file: string): Promise<Buffer> => {
    try {
      const reading = kept.get(file) ?? readFile(file);
      // Kept before it is awaited, so that requests arriving meanwhile share one read.
      kept.set(file, reading);
      const body = await reading;
      if (body.length > KEEP_AT_MOST) kept.delete(file);
      return body;
    } catch (error) {
      // Otherwise every later request would get the same failure again.
      kept.delete(file);
      throw error;
    }
  };

  return async path => {
    const file = await resolveUIFile(folder, path);
    if (!file) return null;
    const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
    return { type, body: await read(file) };
  };
}
