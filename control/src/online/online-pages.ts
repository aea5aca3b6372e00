import { createHash } from 'node:crypto';
import type { HttpAnswer } from '@zarvo/service/http-message';
import type { PageFile, serveUI } from '@zarvo/service/serve-ui';

/** What the pages read about where they are; `SnapshotDescriptor` is their side of it. */
export type Descriptor = { mode: 'online_launcher' | 'snapshot_readonly' } & Record<string, string>;

const encoder = new TextEncoder();

/** The application's page with what it shows written into it. */
export function pageWith(page: PageFile, descriptor: Descriptor, status = 200): HttpAnswer {
  const html = page.body.toString('utf8');
  // A company's name may hold the end of a script.
  const json = JSON.stringify(descriptor).replaceAll('<', '\\u003c');
  const element = `<script type="application/json" id="zarvo-runtime">${json}</script>`;
  return {
    status,
    headers: { 'content-type': page.type, 'content-security-policy': pagePolicy(html), ...PAGE_HEADERS },
    body: encoder.encode(html.replace('</head>', () => `${element}</head>`)),
  };
}

export const PAGE_HEADERS = { 'x-content-type-options': 'nosniff', 'referrer-policy': 'same-origin' };

/** Files whose names carry their content's digest never change. */
export async function fileAnswer(
  serve: ReturnType<typeof serveUI>,
  path: string,
): Promise<HttpAnswer | null> {
  const file = path.startsWith('/assets/') ? await serve(path) : null;
  if (!file || file.type.startsWith('text/html')) return null;
  return {
    status: 200,
    headers: {
      'content-type': file.type,
      'cache-control': 'public, max-age=31536000, immutable',
      ...PAGE_HEADERS,
    },
    body: file.body,
  };
}

/** Pages load what comes from here, and run only the script that the build has put into them. */
function pagePolicy(html: string): string {
  const scripts = [...html.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, text = '']) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`,
  );
  return [
    "default-src 'self'",
    `script-src 'self' ${scripts.join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self' data:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; ');
}

/**
 * The policy for documents that the books lay out. They hold texts that anybody may have typed and open beside the
 * reader's session, so nothing in them runs or is fetched.
 */
export const DOCUMENT_POLICY = [
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  'font-src data:',
  'img-src data:',
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'self'",
].join('; ');
