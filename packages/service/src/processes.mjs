// On Node's own modules alone: what sets Zarvo up needs it before any package is installed.

/** @param {number} id */
export function isRunning(id) {
  try {
    return process.kill(id, 0);
  } catch (error) {
    // Without the right to signal it, the process is there all the same.
    return error instanceof Error && 'code' in error && error.code === 'EPERM';
  }
}

/**
 * How npm and its like are started: on Windows they are scripts of the shell, which takes one line and no parameters.
 * @param {string} command @param {string[]} parameters
 * @returns {{ file: string, parameters: string[], shell: boolean }}
 */
export function scriptCall(command, parameters, system = process.platform) {
  if (system !== 'win32') return { file: command, parameters, shell: false };
  return { file: [command, ...parameters].map(quoted).join(' '), parameters: [], shell: true };
}

/** @param {string} word */
function quoted(word) {
  return /^[\w./:\\=@,-]+$/.test(word) ? word : `"${word.replaceAll('"', '""')}"`;
}
