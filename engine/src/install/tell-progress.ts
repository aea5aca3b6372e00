type InstallPhase = 'checking' | 'uploading' | 'downloading' | 'verifying';

/** Tells how many bytes of the phase are done. */
export type TellProgress = (phase: InstallPhase, done: number, total: number) => void;
