/*
 * Checks the print settings and the font endpoint over the engine's API: what a change stores,
 * what a refusal leaves alone, and that the CSS holds real font data.
 */
import { expect, test } from 'vitest';
import { startEngine } from '../../testing/test-engine';

const SETTINGS = '/api/zarvo/print-settings';

test('a choice of print fonts is kept, and an unknown font refused', async () => {
  const engine = await startEngine();
  const { body: usual } = await engine.call('GET', SETTINGS);
  const choice = { bills: 'typewriter', vouchers: 'wide', reports: 'narrow' };
  // One unknown id among three is enough to refuse the whole choice; the next read shows that the
  // two valid ones weren't stored either.
  expect((await engine.call('PUT', SETTINGS, { ...choice, reports: 'gothic' })).status).toBe(400);
  expect((await engine.call('GET', SETTINGS)).body).toEqual(usual);
  expect((await engine.call('PUT', SETTINGS, choice)).body).toEqual({ ...usual, ...choice });
  expect((await engine.call('GET', SETTINGS)).body).toEqual({ ...usual, ...choice });
});

test('every font offered comes whole, in both weights', async () => {
  const engine = await startEngine();
  const { body: settings } = await engine.call('GET', SETTINGS);
  for (const { id } of settings.fonts) {
    const { body: font } = await engine.call('GET', `/api/zarvo/print-fonts/${id}`);
    const faces = [...font.css.matchAll(/font-weight:(\d+);src:url\(data:font\/woff2;base64,([^)]+)\)/g)];
    expect(faces.map(([, weight]) => weight)).toEqual(['400', '700']);
    // A WOFF2 file begins with the four bytes 'wOF2', so this shows that the text decodes to a
    // font and not to a path or an empty string.
    for (const [, , data] of faces) expect(Buffer.from(data, 'base64').toString('latin1', 0, 4)).toBe('wOF2');
    expect(font.css).toContain(`font-family:"${font.family}"`);
  }
  expect((await engine.call('GET', '/api/zarvo/print-fonts/gothic')).status).toBe(404);
});
