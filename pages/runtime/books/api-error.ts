import { isRecord } from '@zarvo/values/record';

interface Details {
  code?: number | undefined;
  data?: unknown;
  requestId?: string | undefined;
  errorCode?: string | undefined;
  unexplained?: boolean;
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

  constructor(
    /** 0 when the engine could not be reached. */
    readonly status: number,
    message: string,
    { code, data, requestId, errorCode, unexplained = false }: Details = {},
  ) {
    super(message);
    this.code = code;
    this.data = data;
    this.requestId = requestId;
    this.errorCode = errorCode;
    this.unexplained = unexplained;
  }
}

export async function apiErrorFrom(response: Response): Promise<ApiError> {
  const usual = `Request failed (${response.status})`;
  const body: unknown = await response.json().catch(() => null);
  if (!isRecord(body)) return new ApiError(response.status, usual, { unexplained: true });

  const { error } = body;
  const nested = isRecord(error) ? error : null;
  const messages = [nested ? nested.message : error, body.message].map(text);
  return new ApiError(response.status, messages.find(message => message.trim() !== '') ?? usual, {
    code: typeof body.code === 'number' ? body.code : undefined,
    data: body.data,
    requestId: nested ? text(nested.request_id) || text(nested.requestId) || undefined : undefined,
    errorCode: text(nested ? nested.code : body.code) || undefined,
  });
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

function text(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
