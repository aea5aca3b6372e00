import { once } from 'node:events';
import { createServer } from 'node:http';
import { HOST_ORIGIN } from './host-page';

export interface FirstPage {
  url: string;
  /** Once the window has its own page. */
  close(): void;
}

/**
 * Serves what the window shows until its own page can be answered. Both are of one site, so that the process in which
 * the browser shows the one is ready for the other: starting a second process after the first holds up the window.
 */
export async function serveFirstPage(html: string): Promise<FirstPage> {
  const server = createServer((_, response) => {
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(html);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  return {
    url: `${HOST_ORIGIN}:${typeof address === 'object' && address?.port}/`,
    close: () => {
      server.close();
      server.closeAllConnections();
    },
  };
}
