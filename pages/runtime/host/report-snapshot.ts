/*
 * Builds one HTML text from the live page by working on a detached copy of its body. Field states
 * and pictures are written into the copy first, by pairing its elements with the live ones by
 * position. Only then are overlays, scripts and forms taken out, since removing elements earlier
 * would shift the positions and pair the wrong ones. The style rules of the page are gathered into
 * a single `style` element, and the finished text is measured before it is returned.
 */
import type { PrintDocumentRequest } from '@zarvo/native-contract/bridge';

/** The host takes no document that is larger. */
const MOST_BYTES = 8 * 1024 * 1024;
/**
 * Matches what the copy carries: inline styles, and pictures and fonts as `data:` addresses. A new
 * kind of content in the copy needs its own entry here, or the printed document will not show it.
 */
const SECURITY = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:";
const OVERLAYS = 'dialog, [popover], [data-base-ui-portal]';
const NOT_PRINTED = `script, noscript, iframe, object, embed, link, ${OVERLAYS}`;

/** The report page as one document that needs nothing outside itself. */
export async function snapshotReport(): Promise<Omit<PrintDocumentRequest, 'output'>> {
  // The first `h1` or `h2` in document order gives the title. Blank text counts as missing,
  // because `||` passes over an empty string.
  const heading = document.querySelector('#main-content :is(h1, h2)');
  const title = heading?.textContent?.trim() || document.title || 'Zarvo report';

  const body = document.createElement('body');
  body.className = document.body.className;
  body.append(...document.body.cloneNode(true).childNodes);
  copyFieldStates(document.body, body);
  await embedImages(document.body, body);
  removeActiveParts(body);

  const html = `<!doctype html><html lang="en"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<meta http-equiv="Content-Security-Policy" content="${SECURITY}">
<title>${title.replace(/[<>&]/g, '')}</title><style>${pageStyles()}</style></head>${body.outerHTML}</html>`;
  // The limit is in bytes, not characters: a letter such as "ā" counts as two in UTF-8.
  if (new TextEncoder().encode(html).length > MOST_BYTES) {
    throw new Error(
      'The report is too large to print on this device. Choose less of it, such as one category or a shorter period.',
    );
  }
  return { html, title };
}

/** Writes the state of fields into the copy: what stands in a field is no part of the markup. */
function copyFieldStates(live: HTMLElement, copy: HTMLElement): void {
  eachPair(live, copy, 'input', (field, copied) => {
    copied.setAttribute('value', field.value);
    copied.toggleAttribute('checked', field.checked);
  });
  eachPair(live, copy, 'textarea', (field, copied) => {
    copied.textContent = field.value;
  });
  eachPair(live, copy, 'option', (option, copied) => {
    copied.toggleAttribute('selected', option.selected);
  });
}

/**
 * Writes the pictures into the copy, since the printed document may load nothing. One that can't be read is left out.
 */
async function embedImages(live: HTMLElement, copy: HTMLElement): Promise<void> {
  const waits: Promise<void>[] = [];
  eachPair(live, copy, 'img', (image, copied) => {
    copied.removeAttribute('srcset');
    // `currentSrc` is the candidate the browser picked from `srcset`, which is why the copy can do
    // without that attribute. The rejection is handled here, so one unreadable picture does not
    // fail the whole snapshot.
    const embedded = dataAddress(image.currentSrc || image.src).then(
      address => copied.setAttribute('src', address),
      () => copied.remove(),
    );
    waits.push(embedded);
  });
  await Promise.all(waits);
}

async function dataAddress(source: string): Promise<string> {
  if (source.startsWith('data:')) return source;
  const response = await fetch(source);
  // `fetch` fulfils on a 404 too; without this check the error page would be embedded as a
  // picture.
  if (!response.ok) throw new Error(`No picture at ${source}`);
  const picture = await response.blob();
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}

function removeActiveParts(copy: HTMLElement): void {
  // `querySelectorAll` gives a fixed list, so removing elements inside the loop skips none.
  for (const element of copy.querySelectorAll(NOT_PRINTED)) element.remove();
  for (const form of copy.querySelectorAll('form')) {
    const block = document.createElement('div');
    for (const name of ['class', 'style']) block.setAttribute(name, form.getAttribute(name) ?? '');
    // Moves the fields into the block before the form is replaced; they would vanish with the form
    // otherwise.
    block.append(...form.childNodes);
    form.replaceWith(block);
  }
  for (const element of copy.querySelectorAll('*')) {
    for (const name of element.getAttributeNames()) {
      if (/^on/i.test(name) || name === 'srcdoc') element.removeAttribute(name);
    }
  }
}

/**
 * Joins the readable rules of the page's sheets, then cuts what would load from elsewhere:
 * `url("/tracker.png")` becomes `none`, while a `data:font/` address stays. A `</style` within a
 * rule is escaped, as it would end the element early.
 */
function pageStyles(): string {
  return [...document.styleSheets]
    .flatMap(sheet => {
      try {
        return [...sheet.cssRules].map(rule => rule.cssText);
      } catch {
        // The rules of a sheet from elsewhere can't be read.
        return [];
      }
    })
    .join('\n')
    .replace(/@import[^;]*;/gi, '')
    .replace(/url\((?!\s*["']?data:font\/)(?:"[^"]*"|'[^']*'|[^)]*)\)/gi, 'none')
    .replace(/<\/style/gi, '<\\/style');
}

/**
 * Pairs the nth element of a name in the live page with the nth in the copy. This holds only while
 * both have the same elements in the same order; a live element without a partner is skipped.
 */
function eachPair<Name extends keyof HTMLElementTagNameMap>(
  live: HTMLElement,
  copy: HTMLElement,
  name: Name,
  pair: (live: HTMLElementTagNameMap[Name], copy: HTMLElementTagNameMap[Name]) => void,
): void {
  const copies = [...copy.querySelectorAll(name)];
  for (const [index, element] of live.querySelectorAll(name).entries()) {
    const copied = copies[index];
    if (copied) pair(element, copied);
  }
}
