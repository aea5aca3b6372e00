import { extname, resolve } from 'node:path';
import { build } from 'vite';

export interface PageFile {
  contentType: string;
  body: string;
}

const TYPES: Record<string, string> = { '.js': 'text/javascript', '.css': 'text/css' };

/** Builds the pages; the answer gives what stands at an address, which for a screen's is the application. */
export async function buildPages(): Promise<(pathname: string) => PageFile> {
  // A test runner's own would have React built for development, many times as slow as users get it.
  process.env.NODE_ENV = 'production';
  const built = await build({
    configFile: resolve('pages/vite.config.ts'),
    logLevel: 'error',
    build: { write: false },
  });
  if (!('output' in built)) throw new Error('The pages were not built once');
  const files = new Map(
    built.output.map(file => [`/${file.fileName}`, String(file.type === 'chunk' ? file.code : file.source)]),
  );
  return pathname => ({
    contentType: TYPES[extname(pathname)] ?? 'text/html',
    body: files.get(pathname) ?? files.get('/index.html') ?? '',
  });
}
