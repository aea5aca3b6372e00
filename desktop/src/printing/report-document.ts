const MAX_BYTES = 8 * 1024 * 1024;

/** A report brings everything with it: it runs nothing and loads nothing. */
const POLICY = [
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  'img-src data:',
  'font-src data:',
  "script-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');
const POLICY_ELEMENT = `<meta http-equiv="Content-Security-Policy" content="${POLICY}">`;

/** Only comments, the document type and the html element come before a head element that a browser takes for one. */
const ATTRIBUTES = `(?:\\s(?:"[^"]*"|'[^']*'|[^>"'])*)?`;
const UP_TO_HEAD = new RegExp(
  `^\\s*(?:(?:<!--[\\s\\S]*?-->|<!doctype[^>]*>|<html${ATTRIBUTES}>)\\s*)*<head${ATTRIBUTES}>`,
  'i',
);

/** The report with its policy, whatever a page has written into it. */
export function secureReport(html: unknown): string {
  if (typeof html !== 'string' || Buffer.byteLength(html) > MAX_BYTES) {
    throw new Error('The report is too large to print');
  }
  const [beginning] = UP_TO_HEAD.exec(html) ?? [];
  if (beginning) return beginning + POLICY_ELEMENT + html.slice(beginning.length);
  return `<!doctype html><html><head><meta charset="utf-8">${POLICY_ELEMENT}</head><body>${html}</body></html>`;
}
