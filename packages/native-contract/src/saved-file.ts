export const SAVED_FILE_TYPES = {
  xlsx: {
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    filterName: 'Excel workbook',
  },
  csv: { mimeType: 'text/csv', filterName: 'CSV file' },
  json: { mimeType: 'application/json', filterName: 'JSON file' },
} as const;

export type SavedFileExtension = keyof typeof SAVED_FILE_TYPES;

export const MAX_SAVED_FILE_BYTES = 16 * 1024 * 1024;

export interface SavedFileRequest {
  name: string;
  /** The file's bytes in Base64. */
  data: string;
}

export interface SavedFile extends SavedFileRequest {
  mimeType: string;
  extension: SavedFileExtension;
}

const MAX_BASE64_LENGTH = Math.ceil(MAX_SAVED_FILE_BYTES / 3) * 4;
const MAX_NAME_LENGTH = 150;
// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what no file name may hold
const UNSAFE_IN_NAMES = /[\\/:*?"<>|\u0000-\u001f\u007f-\u009f]+/g;
const BASE64 = /^[A-Za-z0-9+/]*={0,2}$/;

/** The one rule for files that pages save through the host; pages and host both apply it. */
export function checkSavedFile(input: { name?: unknown; data?: unknown } | null | undefined): SavedFile {
  const name = input?.name;
  const data = input?.data;
  if (typeof name !== 'string' || typeof data !== 'string') throw new Error('Invalid file');

  const cleaned = name.replace(UNSAFE_IN_NAMES, ' ').replace(/\s+/g, ' ').trim();
  const [, stem = '', ending = ''] = /^(.+)\.([A-Za-z]+)$/.exec(cleaned) ?? [];
  const extension = ending.toLowerCase();
  if (!isSavedExtension(extension)) throw new Error('Only Excel, CSV and JSON files can be saved');
  if (data.length > MAX_BASE64_LENGTH || !BASE64.test(data))
    throw new Error('The file is too large or damaged');

  // A long name loses the end of its stem: without its extension no program would open the file.
  const shortStem = stem.slice(0, MAX_NAME_LENGTH - ending.length - 1);
  return { name: `${shortStem}.${ending}`, data, extension, mimeType: SAVED_FILE_TYPES[extension].mimeType };
}

function isSavedExtension(extension: string): extension is SavedFileExtension {
  return Object.hasOwn(SAVED_FILE_TYPES, extension);
}
