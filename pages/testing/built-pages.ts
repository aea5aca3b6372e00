import { extname, resolve } from 'node:path';
import { build } from 'vite';

export interface PageFile {
  contentType: string;
  body: string | Buffer;
}

const TYPES: Record<string, string> = {
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.wasm': 'application/wasm',
};

/**
 * Builds the pages, or one that begins with a script of this folder; the answer gives what stands at an address, which
 * for a screen's is the application.
 */
export async function buildPages(script?: string): Promise<(pathname: string) => PageFile> {
  // A test runner's own would have React built for development, many times as slow as users get it.
  process.env.NODE_ENV = 'production';
  const built = await build({
    configFile: resolve('pages/vite.config.ts'),
    logLevel: 'error',
    build: {
      write: false,
      ...(script && { rolldownOptions: { input: resolve('pages/testing', script) } }),
    },
  });
  if (!('output' in built)) throw new Error('The pages were not built once');
  const files = new Map<string, string | Buffer>();
  for (const file of built.output) {
    const source = file.type === 'chunk' ? file.code : file.source;
    files.set(`/${file.fileName}`, typeof source === 'string' ? source : Buffer.from(source));
  }
  if (script) files.set('/index.html', documentOf([...files.keys()], built.output[0].fileName));
  return pathname => ({
    contentType: TYPES[extname(pathname)] ?? 'text/html',
    body: files.get(pathname) ?? files.get('/index.html') ?? '',
  });
}

function documentOf(files: readonly string[], script: string): string {
  const styles = files.filter(file => file.endsWith('.css'));
  return `<!doctype html><meta name="viewport" content="width=device-width">${styles.map(file => `<link rel="stylesheet" href="${file}">`).join('')}
<div id="root"></div><script type="module" src="/${script}"></script>`;
}
