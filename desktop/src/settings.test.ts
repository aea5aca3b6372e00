/*
 * Pins which environment values make readSettings throw, and what it returns for good ones. Each
 * case passes an object of its own, so the real process environment plays no part.
 */
import { expect, test } from 'vitest';
import { readSettings } from './settings';

test.each([
  [{ ZARVO_USER_DATA_DIR: 'data' }, 'ZARVO_USER_DATA_DIR must be an absolute path'],
  [{ ZARVO_UI_DEV_URL: 'http://example.com:5199' }, 'Development UI must use loopback HTTP'],
  [{ ZARVO_UI_DEV_URL: 'https://localhost:5199' }, 'Development UI must use loopback HTTP'],
  [{ ZARVO_UI_DEV_URL: 'localhost:5199' }, 'Development UI must use loopback HTTP'],
  [{ ZARVO_UI_DEV_URL: 'http://user@localhost:5199' }, 'Development UI must use loopback HTTP'],
  [{ ZARVO_UI_DEV_URL: '5199' }, 'Development UI must use loopback HTTP'],
  [{ ZARVO_CONTROL_URL: 'zarvo.example' }, 'ZARVO_CONTROL_URL must be an address such as https://'],
  [{ ZARVO_CONTROL_URL: 'http://zarvo.example' }, 'Control service requires HTTPS'],
])('%o stops the start', (environment, sentence) => {
  // A string given to toThrow need only occur within the message, so the control rows can match
  // either the wrapper's opening words or the cause after them.
  expect(() => readSettings(environment)).toThrow(sentence);
});

test('a page server is known by its origin', () => {
  const settings = readSettings({
    ZARVO_USER_DATA_DIR: '/data',
    ZARVO_UI_DEV_URL: 'http://localhost:5199/x',
  });
  // The path /x is gone because only the origin is kept.
  expect(settings).toEqual({ userData: '/data', pageServer: 'http://localhost:5199', controlUrl: null });
});
