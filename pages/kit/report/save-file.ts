import { MAX_SAVED_FILE_BYTES } from '@zarvo/native-contract/saved-file';
import { messageOf } from '@zarvo/values/message-of';
import { track } from '~/runtime/analytics/events';
import { markedRowCount } from '~/runtime/analytics/screen-visit';
import { apiUrl } from '~/runtime/books/api-base';
import { ApiError } from '~/runtime/books/api-error';
import { noAnswerSentence } from '~/runtime/books/no-answer';
import { hostBridge } from '~/runtime/host/bridges';
import { activeSession } from '~/runtime/session/active-session';
import { answerLimit } from '~/runtime/session/answer-limit';

// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what no file name may hold.
const UNSAFE_IN_NAMES = /[\\/:*?"<>|\u0000-\u001f]+/g;
const MOST_NAME_LENGTH = 150;
const ADDRESS_LIFE_MS = 1_000;

/** Saves a file through the host, or offers it as a download in a browser; fails with the reason. */
export async function saveBlob(file: Blob, wantedName: string): Promise<void> {
  const cleaned = wantedName.replace(UNSAFE_IN_NAMES, ' ').replace(/\s+/g, ' ').trim() || 'Zarvo file';
  // A name that is too long loses the end of its stem: without its extension no program would open the file.
  const [extension = ''] = /\.[a-z0-9]+$/i.exec(cleaned) ?? [];
  const name =
    cleaned.slice(0, cleaned.length - extension.length).slice(0, MOST_NAME_LENGTH - extension.length) +
    extension;
  const properties = {
    file_type: extension.slice(1).toLowerCase(),
    file_name: name,
    kb: Math.round(file.size / 1024),
    marked_rows: markedRowCount(),
  };
  const host = hostBridge();
  if (!host) {
    track('file_saved', properties);
    offerDownload(file, name);
    return;
  }
  try {
    if (file.size > MAX_SAVED_FILE_BYTES) throw new Error('The file is too large to save on this device.');
    await host.saveFile({ name, data: await base64(file) });
    track('file_saved', properties);
  } catch (error) {
    track('file_save_failed', { ...properties, message: messageOf(error, '') });
    throw error;
  }
}

/** Saves a file that the engine makes, under the name that it gives. */
export async function downloadFile(
  path: string,
  parameters: Readonly<Record<string, string>>,
  fallbackName: string,
): Promise<void> {
  const query = new URLSearchParams(Object.entries(parameters).filter(([, value]) => value !== ''));
  const session = activeSession();
  const response = await fetch(`${apiUrl(path)}?${query}`, {
    headers: session?.headers ?? {},
    signal: answerLimit(session),
  }).catch(() => {
    throw new ApiError(0, noAnswerSentence(session));
  });
  if (!response.ok) {
    const body: { error?: string; message?: string } | null = await response.json().catch(() => null);
    const reason = body?.error || body?.message || `Download failed (${response.status})`;
    throw new ApiError(response.status, reason);
  }
  await saveBlob(await response.blob(), givenName(response) || fallbackName);
}

function givenName(response: Response): string {
  const header = response.headers.get('content-disposition') ?? '';
  const unquoted = (text: string | undefined) => text?.trim().replace(/^"(.*)"$/, '$1') ?? '';
  try {
    const extended = unquoted(/filename\*\s*=\s*([^;]+)/i.exec(header)?.[1]);
    if (extended) return decodeURIComponent(extended.replace(/^UTF-8''/i, ''));
  } catch {
    // This name is badly encoded: the plain one stands beside it.
  }
  return unquoted(/filename\s*=\s*("[^"]*"|[^;]+)/i.exec(header)?.[1]);
}

function offerDownload(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(link.href), ADDRESS_LIFE_MS);
}

function base64(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
