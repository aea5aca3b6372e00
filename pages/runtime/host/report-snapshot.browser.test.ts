/*
 * Runs the snapshot and the print path against a live page, so real fields, style sheets and
 * picture fetches are involved. A test puts a `main` into the body, calls the code, and looks
 * either at the HTML it returns, parsed back into a document, or at what a stubbed host received.
 * Both tests change the page, its address or the window's globals, and the hook after each of them
 * undoes all of that.
 */
import type { HostBridge } from '@zarvo/native-contract/bridge';
import { afterEach, expect, test, vi } from 'vitest';
import { printReport } from './print-report';
import { snapshotReport } from './report-snapshot';

const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * Read before any test runs, since the tests move the page to other paths and the hook has to
 * bring it back.
 */
const address = location.href;

afterEach(() => {
  document.body.replaceChildren();
  document.head.querySelector('#report-style')?.remove();
  history.replaceState(null, '', address);
  vi.unstubAllGlobals();
});

function show(markup: string) {
  const main = document.createElement('main');
  main.id = 'main-content';
  main.innerHTML = markup;
  document.body.append(main);
}

test('the printed copy holds what the fields show, and nothing that runs or loads', async () => {
  const style = document.createElement('style');
  style.id = 'report-style';
  style.textContent = `.mark { background: url("/tracker.png"); color: red }
    .font { src: url(data:font/woff2;base64,AAAA) }`;
  document.head.append(style);
  // A blob address makes the picture go through fetch and FileReader; a `data:` address would be
  // passed on unchanged.
  const picture = URL.createObjectURL(await (await fetch(PIXEL)).blob());
  show(`<h1> Trial <b>balance</b> </h1>
    <form class="filters" onsubmit="x()"><input id="find"><input type="checkbox" id="zero" checked>
      <select id="order"><option>a</option><option>b</option></select><textarea id="note"></textarea></form>
    <p onclick="x()">1,200.00</p><iframe srcdoc="x"></iframe><script>x()</script>
    <img src="${picture}" alt="kept"><img src="/no/such.png" alt="lost">
    <div data-base-ui-portal>menu</div>`);
  const field = (id: string) => document.getElementById(id);
  // These set properties, which leave the markup behind: `zero` still carries its `checked`
  // attribute although the box is now clear. The copy has to follow the property.
  Object.assign(field('find') ?? {}, { value: 'rāma "x"' });
  Object.assign(field('zero') ?? {}, { checked: false });
  Object.assign(field('order') ?? {}, { value: 'b' });
  Object.assign(field('note') ?? {}, { value: 'typed' });

  const { html, title } = await snapshotReport();
  expect(title).toBe('Trial balance');
  const copy = new DOMParser().parseFromString(html, 'text/html');
  const policy = copy.querySelector('meta[http-equiv="Content-Security-Policy"]');
  expect(policy?.getAttribute('content')).toBe(
    "default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:",
  );
  expect(copy.getElementById('find')?.getAttribute('value')).toBe('rāma "x"');
  expect(copy.getElementById('zero')?.hasAttribute('checked')).toBe(false);
  expect(copy.querySelector('option[selected]')?.textContent).toBe('b');
  expect(copy.getElementById('note')?.textContent).toBe('typed');
  // The form gives way to a `div` with the same class, so rules for `.filters` still reach the
  // fields.
  expect(copy.querySelector('div.filters #find')).not.toBeNull();
  expect(copy.querySelectorAll('script, iframe, form, [onclick], [data-base-ui-portal]')).toHaveLength(0);
  // The first 15 characters are exactly `data:image/png;`. The picture that can't be fetched is
  // gone, not left with its old address.
  expect([...copy.images].map(image => [image.alt, image.src.slice(0, 15)])).toEqual([
    ['kept', 'data:image/png;'],
  ]);
  expect(html).not.toContain('tracker.png');
});

test('the host prints reports only, and screens get ready for paper around the copy', async () => {
  const printDocument = vi.fn<HostBridge['printDocument']>(async () => undefined);
  vi.stubGlobal('zarvo', { printDocument });
  history.replaceState(null, '', '/accounts/');
  await expect(printReport()).rejects.toThrow('Open a report before printing it.');

  history.replaceState(null, '', '/reports/x');
  show('<h1>Cash book</h1>');
  const steps: string[] = [];
  const note = (event: Event) => steps.push(event.type);
  window.addEventListener('beforeprint', note);
  window.addEventListener('afterprint', note);
  // `apart` is empty here, so the title handed to `fileTitle` is "Cash book " and its trailing
  // space is trimmed.
  await printReport('pdf');
  window.removeEventListener('beforeprint', note);
  window.removeEventListener('afterprint', note);
  expect(steps).toEqual(['beforeprint', 'afterprint']);
  expect(printDocument).toHaveBeenCalledWith(expect.objectContaining({ title: 'Cash book', output: 'pdf' }));
});
