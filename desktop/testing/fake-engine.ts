import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/**
 * What every made-up engine starts with. `config` is what the desktop process has told it; a port that is taken doesn't
 * end it.
 */
const BEGINNING = `#!${process.execPath}
const { appendFileSync, readFileSync } = require('node:fs');
const { createServer } = require('node:http');
const [, command, file] = /^--([a-z-]+)=?(.*)$/.exec(process.argv[2]);
const config = file ? JSON.parse(readFileSync(file, 'utf8')) : {};
appendFileSync(__dirname + '/starts', command + '\\n');
const parent = process.ppid;
setInterval(() => process.ppid === parent || process.exit(), 500).unref();
const serve = answers => {
  const server = createServer((request, response) => {
    const answer = answers[request.url.replace('/api/zarvo/runtime/', '')];
    response.end(JSON.stringify(typeof answer === 'function' ? answer() : answer ?? null));
  });
  const tellPort = () => console.log(JSON.stringify({ port: server.address().port }));
  server.once('error', () => server.listen(0, config.host, tellPort));
  return server.listen(Number(config.port), config.host);
};
const status = { ready: true, store_id: config.store_id, device_id: config.device_id, epoch: config.epoch };
`;

/** Makes an engine that does what the script says, and answers its path. */
export async function makeEngine(folder: string, script: string): Promise<string> {
  const file = join(folder, 'engine.cjs');
  await writeFile(file, BEGINNING + script, { mode: 0o755 });
  return file;
}
