import type { PrintOutput } from '@zarvo/native-contract/bridge';

/** Where a saved document is to be printed. */
export interface PrintRequest {
  output: PrintOutput;
  /** Shows the print dialog, for another printer than the kept one. */
  ask?: boolean;
}
