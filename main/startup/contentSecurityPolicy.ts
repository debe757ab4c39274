import { type HeadersReceivedResponse, type OnHeadersReceivedListenerDetails, session } from 'electron';
import pagePolicy from '../../common/pagePolicy.json';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { withCrossOriginHeaders } from './crossOriginHeaders';
import { hostState } from './hostState';

const directives = Object.entries(pagePolicy).map((directive) => directive.join(' '));
/** The rule that lets QA builds show the dashboard of a load-testing tool in a frame. */
const qaFrames = "frame-src 'self' http://127.0.0.1:3000 http://localhost:3000";

/** The meeting assistant's pages have their own policy. Their paths contain one of these texts. */
const pagesWithOwnPolicy = ['/zozuri-lib/src/panel/', '/_zozuriPanel/'];
const developmentServers = ['http://localhost', 'https://localhost', 'http://127.0.0.1', 'https://127.0.0.1'];

export function contentSecurityPolicy(buildEnv: string): string {
  return [...directives, ...(buildEnv === 'qa' ? [qaFrames] : [])].join('; ');
}

export function policyModeFor(address: string | undefined): 'none' | 'enforce' | 'report' {
  // Only the path is compared, because a query could also contain one of `pagesWithOwnPolicy`.
  const path = URL.parse(address ?? '')?.pathname;
  if (!address || !path || pagesWithOwnPolicy.some((part) => path.includes(part))) return 'none';
  if (address.startsWith('file://')) return 'enforce';
  return developmentServers.some((server) => address.startsWith(server)) ? 'report' : 'none';
}

const headerNames = { enforce: 'Content-Security-Policy', report: 'Content-Security-Policy-Report-Only' };

export function withSecurityHeaders(
  details: OnHeadersReceivedListenerDetails,
  policy: string,
): HeadersReceivedResponse {
  const mode = policyModeFor(details.url);
  const response = withCrossOriginHeaders(details);
  if (mode === 'none') return response;
  return {
    ...response,
    responseHeaders: { ...(response.responseHeaders ?? details.responseHeaders), [headerNames[mode]]: [policy] },
  };
}

/**
 * Adds the security policy and the cross-origin headers to responses. Electron allows only one listener for response
 * headers in each session, so this function does both.
 */
export function installContentSecurityPolicy(): void {
  try {
    const policy = contentSecurityPolicy(hostState.buildEnv);
    session.defaultSession.webRequest.onHeadersReceived((details, callback) =>
      callback(withSecurityHeaders(details, policy)),
    );
    const qa = hostState.buildEnv === 'qa' ? ', +qa frame-src 127.0.0.1:3000' : '';
    hostLog.info(`[csp] CSP installed (file://: enforce, dev server: report-only${qa})`);
  } catch (error) {
    hostLog.error(`[csp] install failed: ${stackOf(error)}`);
  }
}
