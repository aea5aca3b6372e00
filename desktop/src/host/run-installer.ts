import { once } from 'node:events';
import { createInterface } from 'node:readline';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { type EngineProgram, redacted } from '@zarvo/native-runtime/engine-program';
import type { Year } from '@zarvo/native-runtime/native-host';

const LONGEST_SENTENCE = 2000;
const PHASES = ['checking', 'uploading', 'downloading', 'verifying'] as const;

/** Has the engine put a backup in place of a year's books; a failure leaves what was there. */
export async function runInstaller(
  program: EngineProgram,
  configFile: string,
  { storeId, ledgerId }: Year,
  deviceSecret: string,
  progress: (progress: OperationProgress) => void,
): Promise<void> {
  const installer = program.run(`--install-config=${configFile}`);
  let sentence = '';
  createInterface(installer.stderr).on('line', line => {
    sentence = redacted(line, [deviceSecret]).trim().slice(-LONGEST_SENTENCE) || sentence;
  });
  createInterface(installer.stdout).on('line', line => {
    const step = readStep(line);
    if (step) progress({ storeId, ledgerId, ...step });
  });
  // "close" comes after the last output, unlike "exit".
  const [code] = await once(installer, 'close');
  if (code === 0) return;
  throw new Error(sentence || 'The backup could not be installed; existing data has been retained');
}

function readStep(line: string): Omit<OperationProgress, 'storeId' | 'ledgerId'> | null {
  try {
    const { phase, done, total } = JSON.parse(line);
    return PHASES.includes(phase) ? { phase, receivedBytes: done, totalBytes: total } : null;
  } catch {
    return null;
  }
}
