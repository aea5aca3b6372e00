import { expect, test } from 'vitest';
import { scriptCall } from './processes.mjs';

test('Windows’ shell gets one line, in which a name with spaces stays one word', () => {
  const parameters = ['vitest', '--project=node', '-t', 'bills & notes'];
  expect(scriptCall('npx', parameters, 'win32')).toEqual({
    file: 'npx vitest --project=node -t "bills & notes"',
    parameters: [],
    shell: true,
  });
  expect(scriptCall('npx', parameters, 'linux')).toEqual({ file: 'npx', parameters, shell: false });
});
