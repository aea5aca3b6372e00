import * as tls from 'node:tls';

/** Node.js 20 has neither of them. */
type Certificates = Partial<{
  getCACertificates(of: 'default' | 'system'): string[];
  setDefaultCACertificates(certificates: string[]): void;
}>;

let isTrusted = false;

/**
 * Virus scanners and offices that look into HTTPS put a certificate of their own into the system's store. Browsers look
 * there, Node.js only if it is told to.
 */
export function trustSystem(): void {
  if (isTrusted) return;
  isTrusted = true;
  const { getCACertificates, setDefaultCACertificates }: typeof tls & Certificates = tls;
  if (!getCACertificates || !setDefaultCACertificates) return;
  setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')]);
}
