import type { Root } from 'react-dom/client';
import { restCaret } from '~/kit/keyboard/resting-caret';
import { restIntervalsWhileHidden } from '~/runtime/books/resting-intervals';
import { createAppRouter } from './router';
import { ShellDocument } from './shell-document';

/** Shows every page of the application but the tab strip. */
export function showPage(root: Root): void {
  restIntervalsWhileHidden();
  restCaret();
  const router = createAppRouter();
  // The screen's code is asked for while the host still tells whose books these are.
  const [routes] = router.getMatchedRoutes(router.latestLocation.pathname);
  for (const route of routes) {
    router.loadRouteChunk(route)?.catch(() => undefined);
  }
  root.render(<ShellDocument router={router} />);
}
