import type { Root } from 'react-dom/client';
import { createAppRouter } from './router';
import { ShellDocument } from './shell-document';

/** Every page but the tab strip. */
export function showPage(root: Root): void {
  root.render(<ShellDocument router={createAppRouter()} />);
}
