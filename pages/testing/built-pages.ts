import { readdirSync, readFileSync } from 'node:fs';
import { extname, join, relative, resolve, sep } from 'node:path';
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

type FileAt = (pathname: string) => PageFile;

/** What stands at an address of the built application, which for a screen's is its one document. */
export function builtPages(): FileAt {
  const folder = resolve('dist/ui');
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(file => file.isFile());
  return serving(
    new Map(
      files.map(({ parentPath, name }) => {
        const path = join(parentPath, name);
        return [`/${relative(folder, path).replaceAll(sep, '/')}`, readFileSync(path)];
      }),
    ),
  );
}

/** Builds a page that begins with a script of this folder. */
export async function buildPage(script: string): Promise<FileAt> {
  // A test runner's own would have React built for development, many times as slow as users get it.
  process.env.NODE_ENV = 'production';
  const built = await build({
    configFile: resolve('pages/vite.config.ts'),
    logLevel: 'error',
    build: { write: false, rolldownOptions: { input: resolve('pages/testing', script) } },
  });
  if (!('output' in built)) throw new Error('The page was not built once');
  const files = new Map<string, string | Buffer>();
  for (const file of built.output) {
    const source = file.type === 'chunk' ? file.code : file.source;
    files.set(`/${file.fileName}`, typeof source === 'string' ? source : Buffer.from(source));
  }
  files.set('/index.html', documentOf([...files.keys()], built.output[0].fileName));
  return serving(files);
}

function serving(files: ReadonlyMap<string, string | Buffer>): FileAt {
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
