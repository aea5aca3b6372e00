import { execFile, type SpawnOptions, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { promisify } from 'node:util';
import { type NativeBuild, parseBuildInfo } from '@zarvo/native-contract/build-record';
import { startedByThis } from '@zarvo/service/parent-watch';

const BUILD_INFO_TIMEOUT_MS = 15_000;

interface EngineProgramOptions {
  system?: NodeJS.Platform;
  /** Hears of each step of a start. */
  trace?: (step: string) => void;
  /** Where the engine writes down its own. */
  traceFile?: string | null;
  /** So long it may take to say what it is. */
  buildInfoTimeoutMs?: number;
}

/** The accounting engine's executable. */
export class EngineProgram {
  readonly trace: (step: string) => void;
  readonly traceFile: string | null;
  readonly #file: string;
  readonly #leadingArguments: string[];
  readonly #environment: NodeJS.ProcessEnv;
  readonly #buildInfoTimeoutMs: number;
  #build: Promise<NativeBuild | null> | null = null;

  constructor(resources: string, environment: NodeJS.ProcessEnv, options: EngineProgramOptions = {}) {
    const { system = process.platform, trace = () => undefined, traceFile = null } = options;
    this.#buildInfoTimeoutMs = options.buildInfoTimeoutMs ?? BUILD_INFO_TIMEOUT_MS;
    this.trace = trace;
    this.traceFile = traceFile;
    const { ZARVO_BACKEND_BIN: named } = environment;
    const isWindows = system === 'win32';
    const own = isWindows ? ['engine', 'main.js'] : ['backend', 'zarvo-backend'];
    const program = named || join(resources, ...own);
    // Windows runs no scripts by themselves: there the package's Node.js does, or this process's own.
    const packaged = join(resources, 'node.exe');
    const node = existsSync(packaged) ? packaged : process.execPath;
    const isScript = isWindows && /\.c?js$/.test(program);
    this.#file = isScript ? node : program;
    this.#leadingArguments = isScript ? [program] : [];
    this.#environment = environment;
    if (!isAbsolute(program)) throw new Error('Backend executable must be an absolute path');
  }

  /** Asked for once; null when the engine doesn't say. */
  build(): Promise<NativeBuild | null> {
    this.#build ??= this.#readBuild();
    return this.#build;
  }

  /** `input` is for what may stand in no file. */
  run(argument: string, { env, input = '', ...options }: SpawnOptions & { input?: string } = {}) {
    const child = spawn(this.#file, [...this.#leadingArguments, argument], {
      ...options,
      stdio: ['pipe', 'pipe', 'pipe'],
      windowsHide: true,
      env: { ...this.#ownEnvironment(), ...startedByThis(), ...env },
    });
    // One that ends without reading it says why by itself.
    child.stdin.on('error', () => undefined).end(input);
    return child;
  }

  async #readBuild(): Promise<NativeBuild | null> {
    this.trace('build-info-started');
    try {
      const { stdout } = await promisify(execFile)(this.#file, [...this.#leadingArguments, '--build-info'], {
        timeout: this.#buildInfoTimeoutMs,
        windowsHide: true,
      });
      return parseBuildInfo(stdout);
    } catch {
      console.warn('could not read the backend build');
      return null;
    } finally {
      this.trace('build-info-read');
    }
  }

  /** Nothing else of this process's surroundings is the engine's business. */
  #ownEnvironment(): NodeJS.ProcessEnv {
    const names = ['PATH', 'SystemRoot', 'HOME', 'TMPDIR'];
    return Object.fromEntries(
      names.flatMap(name => {
        const value = this.#environment[name];
        return value === undefined ? [] : [[name, value]];
      }),
    );
  }
}

/** Text of an engine, fit to be kept and shown. */
export function redacted(text: string, secrets: readonly string[]): string {
  return secrets.reduce((rest, secret) => rest.replaceAll(secret, '[redacted]'), text);
}
