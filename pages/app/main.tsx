import { failOnCopies } from '@zarvo/values/with-changes';
import { createRoot } from 'react-dom/client';
import { isTabStripPage } from '~/runtime/host/bridges';
import { restWhileHidden } from '~/runtime/page-visible';
import { TabStrip } from './tab-strip/tab-strip';
import './page.css';

const place = document.getElementById('root');
if (!place) throw new Error('The page has no place for the application');

restWhileHidden();
if (import.meta.env.DEV) failOnCopies();
const root = createRoot(place);
if (isTabStripPage()) root.render(<TabStrip />);
// Nothing waits for this import: the page's file needs the present one, which would then wait for it forever.
else void import('./page').then(({ showPage }) => showPage(root));
