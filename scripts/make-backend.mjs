import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const dist = fileURLToPath(new URL('../dist/', import.meta.url));
const thisNode = `'${process.execPath.replaceAll("'", "'\\''")}'`;

/**
 * Writes the engine's executable beside the built engine. It names the Node.js that runs this script, since the
 * database addon was built for that one, and an application started from an icon has another path. It replaces itself
 * by the engine: a shell that stayed in between would be killed and watched in its place. On Windows the desktop process
 * starts Node.js itself.
 */
export function makeBackend(program = dist, node = thisNode) {
  if (process.platform === 'win32') return;
  const folder = join(program, 'backend');
  mkdirSync(folder, { recursive: true });
  const script = `#!/bin/sh\nexec ${node} "\${0%/*}/../engine/main.js" "$@"\n`;
  writeFileSync(join(folder, 'zarvo-backend'), script, { mode: 0o755 });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) makeBackend();
