type Stage = 'onBeforeRequest' | 'onBeforeSendHeaders' | 'onHeadersReceived';

/** As Electron describes a request to its listeners; later stages know more of it. */
export interface RequestDetails {
  id: number;
  url: string;
  method: string;
  resourceType: string;
  referrer: string;
  timestamp: number;
  webContentsId?: number;
  webContents?: unknown;
  frame?: unknown;
  requestHeaders?: Record<string, string>;
  statusCode?: number;
  statusLine?: string;
  responseHeaders?: Record<string, string[]>;
}

interface RequestVerdict {
  cancel?: boolean;
  redirectURL?: string;
  requestHeaders?: Record<string, string | string[]>;
  responseHeaders?: Record<string, string | string[]>;
  statusLine?: string;
}

interface RequestFilter {
  urls: string[];
  types?: string[];
}

type RequestListener = (details: RequestDetails, callback: (verdict: RequestVerdict) => void) => void;

interface Registration {
  filter: RequestFilter;
  addresses: RegExp[];
  listener: RequestListener;
}

const everything: RequestFilter = { urls: ['<all_urls>'] };

/** The listeners of one session: at most one a stage, the last one given, as in Electron. */
export class WebRequest {
  private readonly registrations = new Map<Stage, Registration>();

  constructor(private readonly onChange: () => void) {}

  onBeforeRequest = this.register('onBeforeRequest');
  onBeforeSendHeaders = this.register('onBeforeSendHeaders');
  onHeadersReceived = this.register('onHeadersReceived');

  private register(stage: Stage) {
    return (first: RequestFilter | RequestListener | null, second?: RequestListener | null): void => {
      const [filter, listener] = typeof first === 'function' ? [everything, first] : [first ?? everything, second];
      if (listener) this.registrations.set(stage, { filter, addresses: filter.urls.map(addressPattern), listener });
      else this.registrations.delete(stage);
      this.onChange();
    };
  }

  /** The addresses that any listener of these stages asks for, as Chromium's interception takes them. */
  wantedAddresses(...stages: Stage[]): string[] {
    const urls = stages.flatMap((stage) => this.registrations.get(stage)?.filter.urls ?? []);
    return [...new Set(urls.map((url) => (url === '<all_urls>' ? '*' : url.replace('://*.', '://*'))))];
  }

  wants(stage: Stage, url: string, resourceType: string): boolean {
    const registration = this.registrations.get(stage);
    if (!registration) return false;
    const { types } = registration.filter;
    if (types && types.length > 0 && !types.includes(resourceType)) return false;
    return registration.addresses.some((pattern) => pattern.test(url));
  }

  /** Waits for the listener's answer; a listener that throws changes nothing. */
  ask(stage: Stage, details: RequestDetails): Promise<RequestVerdict> {
    const registration = this.registrations.get(stage);
    if (!registration || !this.wants(stage, details.url, details.resourceType)) return Promise.resolve({});
    return new Promise((resolve, reject) => {
      try {
        registration.listener(details, (verdict) => resolve(verdict ?? {}));
      } catch (error) {
        reject(error);
      }
    });
  }
}

/** "https://*.example.org/*" also means the bare host. */
function addressPattern(pattern: string): RegExp {
  if (pattern === '<all_urls>') return /^/;
  const escaped = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`^${escaped.replace('://*\\.', '://(*\\.)?').replaceAll('*', '.*')}$`, 'i');
}
