import type { PrinterInfo } from '@zarvo/native-contract/bridge';
import { PATIENT_LIMIT_MS, runCommand, runPowerShell } from './command';
import type { Sheet } from './platform';

const PRINT_LIMIT_MS = 30_000;

/** What the system says where no print system is installed, or none of its printers is the default one. */
const NO_PRINTER = /ENOENT|no default destination/;

const NOT_SAID = 'This computer does not say which printers it has. Try again in a moment.';

/** Lists the printers. Fails where the system doesn't say which there are: that is no empty list. */
export async function listPrinters(system: NodeJS.Platform = process.platform): Promise<PrinterInfo[]> {
  const patiently = { timeoutMs: PATIENT_LIMIT_MS };
  if (system === 'win32') {
    const { isDone, output } = await runPowerShell('Get-Printer | ForEach-Object Name', patiently);
    if (!isDone) throw new Error(NOT_SAID);
    return lines(output).map(name => ({ name, label: name }));
  }
  const [names, details] = await Promise.all([
    runCommand('lpstat', ['-e'], patiently),
    runCommand('lpstat', ['-l', '-p'], patiently),
  ]);
  if (names.isLate) throw new Error(NOT_SAID);
  const labels = printerDescriptions(details.output);
  return lines(names.output).map(name => ({ name, label: labels.get(name) ?? name }));
}

/** Sends a finished PDF to a printer; the empty name is the default one. */
export async function printPdf(pdf: Buffer, sheet: Sheet, printer: string): Promise<void> {
  const destination = printer ? ['-d', printer] : [];
  const { isDone, errors } = await runCommand('lp', [...destination, '-o', `media=${sheet.paper}`], {
    input: pdf,
    timeoutMs: PRINT_LIMIT_MS,
  });
  if (isDone) return;
  if (NO_PRINTER.test(errors)) {
    throw new Error('This computer has no printer yet: add one in its settings, or save a PDF.');
  }
  throw new Error(errors.replace(/^lp: /, ''));
}

/** The descriptions that people gave their printers, from the long listing of the print system. */
export function printerDescriptions(listing: string): Map<string, string> {
  const descriptions = new Map<string, string>();
  let printer = '';
  for (const line of listing.split('\n')) {
    printer = /^printer (\S+) /.exec(line)?.[1] ?? printer;
    const description = /^\s+Description: (.+)$/.exec(line)?.[1];
    if (description) descriptions.set(printer, description);
  }
  return descriptions;
}

function lines(text: string): string[] {
  return text.split(/\r?\n/).filter(Boolean);
}
