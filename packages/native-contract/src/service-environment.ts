export type ServiceEnvironment = 'prod' | 'dev';

/** The product's own services. Crash reports and usage figures go out for these alone. */
const SERVICES: Record<string, ServiceEnvironment> = {
  'control.zarvo.example': 'prod',
  'online.zarvo.example': 'prod',
  'control.dev.zarvo.example': 'dev',
  'online.dev.zarvo.example': 'dev',
};

export function serviceEnvironment(address: string): ServiceEnvironment | null {
  if (!URL.canParse(address)) return null;
  const { protocol, host } = new URL(address);
  return protocol === 'https:' && Object.hasOwn(SERVICES, host) ? (SERVICES[host] ?? null) : null;
}
