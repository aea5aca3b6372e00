/** What a process says about its own build. */
export interface NativeBuild {
  product: string;
  version: string;
  commit: string;
  schema: string;
}

/** A record without a version is none. */
export function parseBuildRecord(value: unknown): NativeBuild | null {
  if (typeof value !== 'object' || value === null) return null;
  const record = value as Record<string, unknown>;
  const text = (name: string) => (typeof record[name] === 'string' ? record[name] : '');
  const build = {
    product: text('product'),
    version: text('version'),
    commit: text('commit'),
    schema: text('schema'),
  };
  return build.version ? build : null;
}

export function parseBuildInfo(json: string): NativeBuild | null {
  try {
    return parseBuildRecord(JSON.parse(json));
  } catch {
    return null;
  }
}
