import { execFile } from 'node:child_process';

export interface CommandResult {
  isDone: boolean;
  /** Whether the command was ended before it could answer. */
  isLate: boolean;
  output: string;
  /** What the command said on its way to failing. */
  errors: string;
}

interface CommandOptions {
  input?: string | Buffer;
  timeoutMs?: number;
}

const TIME_LIMIT_MS = 5_000;

/**
 * The time limit of commands that can't be done without: the shell of an old computer that was just switched on can
 * take half a minute, and a keyring may ask for its password.
 */
export const PATIENT_LIMIT_MS = 60_000;

/** Runs a program of the system without a window. One that is missing, fails or takes too long is no exception. */
export function runCommand(
  file: string,
  args: string[],
  { input = '', timeoutMs = TIME_LIMIT_MS }: CommandOptions = {},
): Promise<CommandResult> {
  return new Promise(resolve => {
    const options = { timeout: timeoutMs, windowsHide: true, env: { ...process.env, LC_ALL: 'C.UTF-8' } };
    const child = execFile(file, args, options, (error, output, errors) =>
      resolve({
        isDone: !error,
        isLate: error?.killed === true,
        output: output.trim(),
        errors: errors.trim() || (error?.message ?? ''),
      }),
    );
    // A program that ends before it has read everything is told apart by its exit code.
    child.stdin?.on('error', () => undefined).end(input);
  });
}

/** Runs a script of the Windows system shell, which reads its input with [Console]::In. */
export function runPowerShell(script: string, options?: CommandOptions): Promise<CommandResult> {
  const command = `[Console]::OutputEncoding = [Text.Encoding]::UTF8; ${script}`;
  return runCommand('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', command], options);
}
