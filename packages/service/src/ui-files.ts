/*
 * Turns a request path into a file below the root, or null. The path is decoded first and must
 * stay inside the root before the disk is looked at.
 */
import { stat } from 'node:fs/promises';
import { extname, isAbsolute, join, relative } from 'node:path';

const INDEX = 'index.html';

/** The page file that answers a request path. Any screen address gets the application, which then shows the screen. */
export async function resolveUIFile(root: string, path: string): Promise<string | null> {
  const wanted = decodePath(path);
  if (wanted === null) return null;
  const file = join(root, wanted);
  const inside = relative(root, file);
  // On Windows, relative() gives an absolute path where the other one is on another drive.
  if (inside.startsWith('..') || isAbsolute(inside)) return null;
  if (await isFile(file)) return file;
  const folderIndex = join(file, INDEX);
  if (await isFile(folderIndex)) return folderIndex;
  const extension = extname(file);
  // A missing script gets null, as a page in its place would fail as code.
  return extension && extension !== '.html' ? null : join(root, INDEX);
}

function decodePath(path: string): string | null {
  try {
    return decodeURIComponent(path);
  } catch {
    return null;
  }
}

async function isFile(path: string): Promise<boolean> {
  try {
    return (await stat(path)).isFile();
  } catch {
    return false;
  }
}
