import { createBrowserHistory, createRootRoute, createRoute, createRouter } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { rememberRegister, returnToRegister } from './register-return';

const start = location.href;

function openRouter() {
  const rootRoute = createRootRoute();
  const paths = ['/home', '/bills', '/bill', '/edit'].map(path =>
    createRoute({ getParentRoute: () => rootRoute, path }),
  );
  return createRouter({ routeTree: rootRoute.addChildren(paths), history: createBrowserHistory() });
}

let router: ReturnType<typeof openRouter>;
const go = (href: string) => router.navigate({ href });
const back = () => router.history.back();
const settled = (href: string) => expect.poll(() => router.history.location.href).toBe(href);

beforeEach(async () => {
  history.replaceState(null, '', '/home');
  router = openRouter();
  await router.load();
  await go('/bills?q=ram');
  rememberRegister(router, 'bill1');
  await go('/bill');
});

afterEach(() => {
  router.history.destroy();
  history.replaceState(null, '', start);
});

test('a record leads back to its register, and the step before that is the one before the register', async () => {
  expect(returnToRegister(router, 'bill1')).toBe(true);
  // Escape is easily pressed twice.
  expect(returnToRegister(router, 'bill1')).toBe(true);
  await settled('/bills?q=ram');
  back();
  await settled('/home');
});

test('a changed record leads back past its form', async () => {
  await go('/edit');
  await go('/bill');
  returnToRegister(router, 'bill1');
  await settled('/bills?q=ram');
  back();
  await settled('/home');
});

test('a register that another page has taken the place of is opened anew', async () => {
  router.history.go(-2);
  await settled('/home');
  await go('/edit');
  await go('/bill');
  returnToRegister(router, 'bill1');
  await settled('/bills?q=ram');
});

test('a record that was opened elsewhere has no register', () => {
  expect(returnToRegister(router, 'bill2')).toBe(false);
});
