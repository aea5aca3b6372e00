import { randomInt } from 'node:crypto';
import { createServer } from 'node:net';

/** These ports lie below those that a system hands out to whoever asks for no certain one. */
const [FIRST, LAST] = [20_000, 32_000];

/** Finds a port for a service that ends and comes back, as a shop's has one: nobody takes it meanwhile. */
export async function ownPort(): Promise<number> {
  for (;;) {
    const port = randomInt(FIRST, LAST);
    if (await isFree(port)) return port;
  }
}

function isFree(port: number): Promise<boolean> {
  return new Promise(resolve => {
    const server = createServer();
    server.once('error', () => resolve(false));
    server.listen(port, '127.0.0.1', () => server.close(() => resolve(true)));
  });
}
