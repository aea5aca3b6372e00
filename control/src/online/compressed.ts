import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';

const SHORT_BYTES = 1400;
const TEXTS = /^(text\/|application\/(json|javascript))/;

/** Compresses an answer where the browser takes that: a year's register is a tenth as long on its way to a phone. */
export async function compressed({ headers }: HttpRequest, answer: HttpAnswer): Promise<HttpAnswer> {
  const takesIt = /\bgzip\b/.test(headers['accept-encoding'] ?? '');
  const isText = TEXTS.test(answer.headers['content-type'] ?? '');
  if (!takesIt || !isText || answer.body.length <= SHORT_BYTES) return answer;
  const body = await promisify(gzip)(answer.body, { level: 5 });
  return {
    ...answer,
    headers: { ...answer.headers, 'content-encoding': 'gzip', vary: 'Accept-Encoding' },
    body,
  };
}
