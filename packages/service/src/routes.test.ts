/*
 * Looks up request addresses in a small table of routes and checks which route wins, what its
 * parameters hold and how a miss is refused. The handlers do nothing, as only the lookup matters
 * here.
 */
import { endpoint } from '@zarvo/native-contract/endpoint';
import { expect, test } from 'vitest';
import { route, routeFinder } from './routes';

/**
 * "/items/:id" stands before "/items/new" on purpose of the lookup: taken in this order,
 * "/items/new" would be answered as an item with the id "new".
 */
const ADDRESSES = [
  '/items/:id',
  '/items/new',
  '/reports?kind=stock',
  '/reports?kind=sales&by=day',
  '/reports?kind=sales&by=month',
  '/files/*path',
];
const find = routeFinder(ADDRESSES.map(path => route(endpoint('GET', path).answers(), () => undefined)));

test.each([
  ['/items/7', '/items/:id', { id: '7' }],
  ['/items/new?kind=stock', '/items/new', {}],
  ['/reports?by=month&kind=sales&from=1', '/reports?kind=sales&by=month', {}],
  ['/reports?from=1&kind=stock', '/reports?kind=stock', {}],
  ['/files/a/b%20c', '/files/*path', { path: 'a/b c' }],
])('%s is answered by %s', (url, path, parameters) => {
  const found = find('GET', url);
  expect([found.route.endpoint.path, found.parameters]).toEqual([path, parameters]);
});

test.each([
  ['GET', '/reports?kind=tea', 400, 'There is no kind "tea" at this address.'],
  ['GET', '/reports', 400, 'There is no kind "" at this address.'],
  ['POST', '/reports?kind=stock', 405, /does not take/],
  ['GET', '/reports/stock', 404, /nothing at this address/],
])('%s %s is refused', (method, url, status, message) => {
  // The status and the message are matched apart, so each address is looked up twice.
  expect(() => find(method, url)).toThrow(expect.objectContaining({ status }));
  expect(() => find(method, url)).toThrow(message);
});
