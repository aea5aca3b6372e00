import { createRoot } from 'react-dom/client';
import { isTabStripPage } from '~/runtime/host/bridges';
import { createAppRouter } from './router';
import { ShellDocument } from './shell-document';
import './page.css';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no place for the application');

if (isTabStripPage()) {
  // Without an await: the strip's file needs this one, which would then wait for it forever.
  void import('./tab-strip/tab-strip').then(({ TabStrip }) => createRoot(root).render(<TabStrip />));
} else {
  createRoot(root).render(<ShellDocument router={createAppRouter()} />);
}
