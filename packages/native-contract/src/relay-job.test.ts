/*
 * Runs `forwardable` over request paths, each beside the verdict it must give.
 */
import { expect, test } from 'vitest';
import { forwardable } from './relay-job';

// Decoding decides several rows: `%72untime` reads as `runtime` once decoded and is refused,
// whereas `%0A` in a query passes, because only the pathname is decoded.
test.each([
  ['/api/zarvo/outward-invoice', true],
  ['/api/collections/places/records?perPage=200', true],
  ['/apis/categories?q=x', true],
  ['/api/zarvo/places?q=a%0Ab', true],
  ['/api/zarvo/places/%E0%B0%97', true],
  ['/apis/categories/all', false],
  ['/apis/others', false],
  ['/app/index.html', false],
  ['//elsewhere.example/api/zarvo/places', false],
  ['http://elsewhere.example/api/zarvo/places', false],
  ['/api/zarvo/runtime/status', false],
  ['/api/zarvo/%72untime/shutdown', false],
  ['/api/x/%2e%2e/zarvo/native', false],
  ['/api/zarvo/places/../runtime/status', false],
  ['/api/zarvo/places%0d%0aX: y', false],
  ['/api/zarvo\\runtime', false],
  ['/api/zarvo/places\r\nX: y', false],
  ['/api/zarvo/places/%', false],
])('another device may ask for %j: %s', (path, isForwardable) => {
  expect(forwardable(path)).toBe(isForwardable);
});
