import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import type { OperationPhase, OperationProgress } from '@zarvo/native-contract/ledger-session';
import { type EngineProgram, redacted } from '@zarvo/native-runtime/engine-program';
import type { Year } from '@zarvo/native-runtime/native-host';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';

const LONGEST_SENTENCE = 2000;
const SHOWN_PHASES: readonly OperationPhase[] = ['checking', 'uploading', 'downloading', 'verifying'];

interface InstallerTask {
  program: EngineProgram;
  configFile: string;
  year: Year;
  /** The admin PIN as it was typed. */
  pin: string | undefined;
  deviceSecret: string;
  progress(progress: OperationProgress): void;
}

/**
 * Has the engine put a backup in place of a year's books; a failure leaves what was there. Answers whether that has
 * become a backup first.
 */
export async function runInstaller(task: InstallerTask): Promise<boolean> {
  const { program, configFile, year, pin = '', deviceSecret, progress } = task;
  const installer = program.run(`--install-config=${configFile}`, { input: pin });
  let sentence = '';
  let isPreserved = false;
  createInterface(installer.stderr).on('line', line => {
    sentence = redacted(line, [deviceSecret]).trim().slice(-LONGEST_SENTENCE) || sentence;
  });
  createInterface(installer.stdout).on('line', line => {
    const { phase, done, total } = readStep(line);
    if (phase === 'preserved') isPreserved = true;
    else if (isShown(phase)) {
      progress({ ...year, phase, receivedBytes: Number(done), totalBytes: Number(total) });
    }
  });
  // "close" comes after the last output, unlike "exit".
  const [code] = await once(installer, 'close');
  if (code === 0) return isPreserved;
  throw new Error(sentence || 'The backup could not be installed; existing data has been retained');
}

/** Asks the engine whether who has typed this PIN may have the books in this folder replaced. */
export async function askInstaller(program: EngineProgram, folder: string, pin: string): Promise<boolean> {
  const installer = program.run(`--may-replace=${folder}`, { input: pin });
  installer.stderr.resume();
  const ended = once(installer, 'close');
  const answer = readJson(await text(installer.stdout));
  await ended;
  if (isRecord(answer) && typeof answer.may_replace === 'boolean') return answer.may_replace;
  throw new Error('The books of this year cannot be looked at now. Try again in a moment.');
}

/** Reads a line of the engine's progress. Whatever else it prints has no phase. */
function readStep(line: string): Record<string, unknown> {
  const step = readJson(line);
  return isRecord(step) ? step : {};
}

function isShown(phase: unknown): phase is OperationPhase {
  return SHOWN_PHASES.some(name => name === phase);
}
