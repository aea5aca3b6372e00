import { parentPort } from 'node:worker_threads';
import { type HttpAnswer, type HttpRequest, pathOf } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { errorAnswer, refusalOf } from '@zarvo/service/storage-refusal';
import { answerTag, outlineLists } from '../answers/answer-outline';
import { followFiles } from '../answers/read-files';
import type { FromThread, ToThread, WriterEndpoint } from './thread-message';

interface ThreadService {
  /** What this thread alone can answer: nothing where it only reads. */
  forWriter: WriterEndpoint[];
  answer(request: HttpRequest, paused: string): Promise<HttpAnswer>;
  /** What the main thread hears of the tables with each answer. */
  tables(): readonly string[];
  /** For a thread that only reads: others have changed these tables, or everything. */
  changed?(tables?: readonly string[]): void;
  close(): void;
}

/** The inner side of a thread: opens the books, answers requests and closes the books, each when told to. */
export function serveThread(open: () => ThreadService): void {
  const port = parentPort;
  if (!port) throw new Error('This file runs as a worker thread.');
  const tell = (message: FromThread, transfer: ArrayBuffer[] = []) => port.postMessage(message, transfer);
  let service: ThreadService | null = null;

  port.on('message', async (message: ToThread) => {
    if (message.kind === 'open') {
      try {
        service = open();
        tell({ kind: 'ready', forWriter: service.forWriter });
      } catch (error) {
        if (!(error instanceof Refusal)) console.error(error);
        tell({ kind: 'unusable', sentence: sentenceOf(error) });
        // The next request starts another thread: there may be room on the disk again.
        process.exit();
      }
    } else if (message.kind === 'close') {
      service?.close();
      // Ends this thread alone, also when it still waits for another service.
      process.exit();
    } else if (message.kind === 'changed') {
      service?.changed?.(message.tables);
    } else if (service) {
      const { id, request, paused } = message;
      const files = followFiles();
      const answer = await answerOf(service, request, paused);
      const tables = service.tables();
      const tag = request.method === 'GET' ? answerTag(answer, tables) : null;
      const body = tag ? new Uint8Array(answer.body) : ownBytes(answer.body);
      const given = { answer: { ...answer, body }, tables, files };
      tell({ kind: 'answer', id, given, tag }, [body.buffer]);
      if (tag) tell({ kind: 'outline', id, lists: outlineLists(answer.body) });
    }
  });
}

async function answerOf(service: ThreadService, request: HttpRequest, paused: string): Promise<HttpAnswer> {
  try {
    return await service.answer(request, paused);
  } catch (error) {
    if (!(error instanceof Refusal)) console.error(`${request.method} ${pathOf(request.url)}:`, error);
    return errorAnswer(error);
  }
}

/** Handed over and not copied, so the bytes must stand alone in their memory. */
function ownBytes(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const { buffer, byteLength } = bytes;
  return buffer instanceof ArrayBuffer && buffer.byteLength === byteLength
    ? new Uint8Array(buffer)
    : new Uint8Array(bytes);
}

function sentenceOf(error: unknown): string {
  return refusalOf(error)?.message ?? 'The books of this year cannot be opened.';
}
