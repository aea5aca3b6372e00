import { isSaveWord, LIVE_REFUSALS, type SaveWord } from '@zarvo/native-contract/control/live-refusals';
import { SAVE_HEADER } from '@zarvo/native-contract/headers';
import { isRecord } from '@zarvo/values/record';

interface Details {
  code?: number | undefined;
  data?: unknown;
  requestId?: string | undefined;
  errorCode?: string | undefined;
  unexplained?: boolean;
  save?: SaveWord | undefined;
  mayBeSaved?: boolean;
}

/** Any failure of the books; its message is the sentence for the user. */
export class ApiError extends Error {
  override readonly name = 'ApiError';
  readonly code: number | undefined;
  /** What is wrong with single fields or rows, by name or row number. */
  readonly data: unknown;
  readonly requestId: string | undefined;
  readonly errorCode: string | undefined;
  /** The answer held no record of the failure: it is unknown what became of the request. */
  readonly unexplained: boolean;
  /** What became of the save that failed so. */
  readonly save: SaveWord;
  /** Nobody has answered this change of the books, which they may have taken. The message says so. */
  readonly mayBeSaved: boolean;

  constructor(
    /** 0 when the engine could not be reached. */
    readonly status: number,
    message: string,
    { code, data, requestId, errorCode, unexplained = false, save, mayBeSaved = false }: Details = {},
  ) {
    super(message);
    this.code = code;
    this.data = data;
    this.requestId = requestId;
    this.errorCode = errorCode;
    this.unexplained = unexplained;
    this.save = save ?? unmarkedSave(this);
    this.mayBeSaved = mayBeSaved;
  }
}

export async function apiErrorFrom(response: Response): Promise<ApiError> {
  const usual = `Request failed (${response.status})`;
  const word = response.headers.get(SAVE_HEADER);
  const save = isSaveWord(word) ? word : undefined;
  const body: unknown = await response.json().catch(() => null);
  if (!isRecord(body)) return new ApiError(response.status, usual, { unexplained: true, save });

  const { error } = body;
  const nested = isRecord(error) ? error : null;
  const messages = [nested ? nested.message : error, body.message].map(text);
  return new ApiError(response.status, messages.find(message => message.trim() !== '') ?? usual, {
    code: typeof body.code === 'number' ? body.code : undefined,
    data: body.data,
    requestId: nested ? text(nested.request_id) || text(nested.requestId) || undefined : undefined,
    errorCode: text(nested ? nested.code : body.code) || undefined,
    save,
  });
}

/** What became of a save where the answer doesn't say so: it comes from the books here, or from an older service. */
function unmarkedSave({ status, errorCode, unexplained }: Omit<ApiError, 'save' | 'mayBeSaved'>): SaveWord {
  const known = Object.entries(LIVE_REFUSALS).find(([code]) => code === errorCode)?.[1];
  if (known?.status === status) return known.save;
  return status === 0 || status >= 500 || unexplained ? 'unknown' : 'answered';
}

export function isNotFound(error: unknown): boolean {
  return error instanceof ApiError && error.status === 404;
}

/** The sentence to show for any failure, with what is wrong in single fields or rows. */
export function errorMessage(error: unknown): string {
  if (!(error instanceof Error)) return 'Something went wrong';
  if (!(error instanceof ApiError)) return error.message;
  const parts = [error.message];
  for (const [key, value] of Object.entries(isRecord(error.data) ? error.data : {})) {
    const message = isRecord(value) ? text(value.message).trim() : '';
    if (message === '' || error.message.includes(message)) continue;
    parts.push(/^\d+$/.test(key) ? `${message} (${key})` : `${key.replaceAll('_', ' ')}: ${message}`);
  }
  return parts.join(' — ');
}

/** The same for changes that the user has typed. Of one without an answer nobody can say that it isn't saved. */
export function unsavedMessage(error: unknown, notSaved = 'Not saved — '): string {
  return (error instanceof ApiError && error.mayBeSaved ? '' : notSaved) + errorMessage(error);
}

function text(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
