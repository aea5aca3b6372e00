import { SerialQueue } from '@zarvo/service/serial-queue';
import type { FrameOwner, Host } from './host';
import type { PrintKind } from './platform';
import { printScript, printSheet } from './print-page';
import type { ProtocolSession } from './protocol';

/** Prints from a hidden frame of the window, which shows the browser's print dialog. */
export class PrintDialog {
  readonly #host: Host;
  readonly #queue = new SerialQueue();

  constructor(host: Host) {
    this.#host = host;
  }

  print(html: string, kind: PrintKind): Promise<void> {
    return this.#queue.run(async () => {
      try {
        const session = await this.#open(html);
        const sheet = await printSheet(session, kind);
        await session.send('Runtime.evaluate', { expression: printScript(sheet), userGesture: true });
      } finally {
        this.#host.post('removePrintFrame');
      }
    });
  }

  #open(html: string): Promise<ProtocolSession> {
    return new Promise((resolve, reject) => {
      const frame: FrameOwner = {
        attach: session => {
          // Requests from the frame are refused: the page brings everything with it, and nothing from outside may be
          // loaded into it.
          session.on('Fetch.requestPaused', ({ requestId }) =>
            session.post('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' }),
          );
          session.post('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
          resolve(session);
        },
        lost: () => reject(new Error('Printing stopped. Print again.')),
      };
      this.#host.putPrintFrame(frame, html);
    });
  }
}
