/** "preserved" once the books that are replaced have become a backup. */
type InstallPhase = 'checking' | 'uploading' | 'preserved' | 'downloading' | 'verifying';

/** Tells how many bytes of the phase are done. */
export type TellProgress = (phase: InstallPhase, done: number, total: number) => void;
