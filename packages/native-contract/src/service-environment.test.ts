/*
 * Checks that an address gets an environment only over https and with a listed host, where a port
 * counts and a path doesn't.
 */
import { expect, test } from 'vitest';
import { serviceEnvironment } from './service-environment';

test.each([
  ['https://control.zarvo.example', 'prod'],
  ['https://online.dev.zarvo.example/path', 'dev'],
  ['http://control.zarvo.example', null],
  ['https://control.zarvo.example:8443', null],
  ['http://127.0.0.1:8090', null],
  ['no address', null],
])('%s runs as %s', (address, environment) => {
  expect(serviceEnvironment(address)).toBe(environment);
});
