import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import refresh from '@vitejs/plugin-react';
import { build } from 'esbuild';
import { defineConfig, type HtmlTagDescriptor, type Rollup } from 'vite';
import * as contractChecks from 'zod/mini';

const root = fileURLToPath(new URL('.', import.meta.url));

export default defineConfig({
  root,
  resolve: { alias: { '~': root.replace(/\/$/, '') } },
  define: { 'import.meta.env.VITE_BUILD_ID': JSON.stringify(buildId()) },
  build: {
    outDir: fileURLToPath(new URL('../dist/ui', import.meta.url)),
    // Open windows still ask for files of the builds before; `page-files` removes what is too old.
    emptyOutDir: false,
    target: 'chrome120',
    // In kB: what every page starts with comes from this computer, and the benches hold its compressed size.
    chunkSizeWarningLimit: 900,
    rolldownOptions: {
      // Libraries mark their files for a server that isn't there, and a busy computer takes long for every plugin.
      checks: { moduleLevelDirective: false, bundlerTimings: false },
      // The tab strip starts with one file, every other page with a second beside it: each further one costs a
      // request before the first frame. A report would need ninety more, so what many screens share is a third.
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            { name: 'page', test: /pages\/app\/page\.tsx$/ },
            { name: 'shared', minShareCount: 20 },
          ],
        },
      },
    },
  },
  server: { port: 5199, strictPort: true },
  plugins: [
    // Only the development server uses it: a changed component is drawn anew in place, with its state.
    refresh({ include: /\.tsx$/ }),
    { name: 'no-checks', apply: 'build', enforce: 'pre', resolveId: uncheckedContracts, load: unchecked },
    {
      name: 'boot-script',
      transformIndexHtml: {
        order: 'pre',
        handler: async html => html.replace('/* boot script */', await bootScript()),
      },
    },
    {
      name: 'page-preload',
      transformIndexHtml: {
        order: 'post',
        handler: (_, { bundle }) => preloadPage(Object.values(bundle ?? {})),
      },
    },
  ],
});

const UNCHECKED = '\0unchecked';

/** Contracts carry the checks of the process that answers. Pages make none, so their start does without the library. */
function uncheckedContracts(id: string): string | undefined {
  return id === 'zod/mini' ? UNCHECKED : undefined;
}

function unchecked(id: string): string | undefined {
  if (id !== UNCHECKED) return undefined;
  return `
    const check = new Proxy(() => check, {
      get(_, name) {
        if (/parse/i.test(String(name))) throw new Error('Pages leave checking to the process that answers.');
        return check;
      },
    });
    export { ${Object.keys(contractChecks)
      .map(name => `check as ${name}`)
      .join(', ')} };`;
}

/** What the page runs before its first paint, as one small text. */
async function bootScript(): Promise<() => string> {
  const { outputFiles } = await build({
    stdin: {
      contents: `import { bootAppearance } from './runtime/appearance/boot'; bootAppearance();`,
      resolveDir: root,
    },
    bundle: true,
    minify: true,
    write: false,
    target: 'chrome120',
  });
  const text = outputFiles.map(file => file.text).join('');
  return () => text;
}

/** The page's own files come beside the first one, not after it; the tab strip does without them. */
function preloadPage(files: Rollup.OutputBundle[string][]): HtmlTagDescriptor[] {
  const page = files.find(file => file.type === 'chunk' && file.name === 'page');
  if (page?.type !== 'chunk') return [];
  const links = [
    { rel: 'modulepreload', href: `/${page.fileName}` },
    ...[...(page.viteMetadata?.importedCss ?? [])].map(file => ({
      rel: 'preload',
      as: 'style',
      crossOrigin: '',
      href: `/${file}`,
    })),
  ];
  const children = `if (!new URLSearchParams(location.search).has('desktopShell'))
    for (const link of ${JSON.stringify(links)})
      document.head.append(Object.assign(document.createElement('link'), link));`;
  // Before the first stylesheet: a script after it waits until that has come.
  return [{ tag: 'script', children, injectTo: 'head-prepend' }];
}

/** Names the state of the sources that the pages are built from. */
function buildId(): string {
  try {
    return execFileSync('git', ['rev-parse', '--short=7', 'HEAD'], { cwd: root, encoding: 'utf8' }).trim();
  } catch {
    return '';
  }
}
