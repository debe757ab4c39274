/**
 * Declares a check for working sound and a virtual sound card, which programs use through its
 * `env`.
 */
export function hasSound(env?: NodeJS.ProcessEnv): boolean;
export function startVirtualSound(): Promise<{ env: { PULSE_SERVER: string }; stop: () => void }>;
