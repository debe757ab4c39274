import { platform } from './platform/platform';

const STORED = 'ai_notepad_analytics_session';

/** Returns the same ID as long as the window is open. */
function analyticsSessionId(): string {
  try {
    const stored = sessionStorage.getItem(STORED);
    if (stored) return stored;
    const id = crypto.randomUUID();
    sessionStorage.setItem(STORED, id);
    return id;
  } catch {
    return crypto.randomUUID();
  }
}

interface AnalyticsEvent {
  event: string;
  [field: string]: unknown;
}

/** Sends a usage event to the host. Never throws. */
export function trackAnalyticsEvent(
  event: AnalyticsEvent,
  extra: { meeting_id?: unknown; meeting_status?: unknown } = {},
): void {
  try {
    const { isMac, isWindows } = platform.env;
    const stamps = {
      ts: new Date().toISOString(),
      session: analyticsSessionId(),
      platform: isMac ? 'mac' : isWindows ? 'win' : 'web',
      app_version: platform.app.getVersion(),
    };
    const meeting = Object.fromEntries(Object.entries(extra).filter(([, value]) => value !== undefined));
    platform.ipc.send('trackAnalyticsEvent', { ...event, ...stamps, ...meeting });
  } catch {
    // If the usage event can't be sent, the action that it reports must still succeed.
  }
}
