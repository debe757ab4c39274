type Listener = (event: unknown, payload?: unknown) => void;

/** The page that lends its devices, and its way to the host. */
export interface ZozuriRendererOptions {
  send: (channel: string, payload?: unknown) => void;
  on: (channel: string, listener: Listener) => void;
  invoke: (channel: string) => Promise<unknown>;
  log: { info: (...values: unknown[]) => void; error: (...values: unknown[]) => void };
  /** For start messages that name none. */
  workletModuleUrl: string | null;
}

/** Of what the host gets to hear, a second. */
export const SAMPLE_RATE = 16_000;
