import { guessLanguage } from '../foundation/text/pageLanguage';

/**
 * This script is built as a separate file, so that it works even when the app's code does not load. It adds the
 * operating system's class to the page, reports page errors to the host, and shows help when the app does not start.
 */
interface BootWindow {
  __ZEDAV_RENDERER_BOOTSTRAPPED__?: boolean;
  KV_API?: { ipc?: { send(channel: string, message: string): void }; env?: { platform?: string } };
}

const START_MS = 2000;
const page = window as Window & BootWindow;

const systemClasses: Record<string, string> = { darwin: 'mac-os', linux: 'linux-os', win32: 'windows-os' };

const help = {
  title: 'Unable to connect to internet',
  lead: 'Kindly verify the following and try again:',
  checks: [
    'You are connected to the Internet.',
    'The proxy settings are configured correctly. (If you use a proxy to connect to the Internet)',
  ],
};

function element(tag: string, ...content: Array<string | Node>): HTMLElement {
  const node = document.createElement(tag);
  node.append(...content);
  return node;
}

function explainNoStart(): void {
  const waiting = document.getElementById('waitMode');
  if (page.__ZEDAV_RENDERER_BOOTSTRAPPED__ || !waiting) return;
  const checks = help.checks.map((check) => element('li', check));
  waiting.replaceChildren(element('div', element('h2', help.title), element('p', help.lead), element('ul', ...checks)));
  waiting.className = 'errorInternet';
  setTimeout(() => {
    if (!page.__ZEDAV_RENDERER_BOOTSTRAPPED__ && confirm('Do you want to retry now ?')) location.reload();
  });
}

// The first access to the storage waits for the disk. It happens here, while the app's code is still loading, so that
// it causes no delay later.
void sessionStorage.length;
guessLanguage();

addEventListener('error', (event) => page.KV_API?.ipc?.send('errorInWindow', event.message));
addEventListener('load', () => {
  setTimeout(explainNoStart, START_MS);
  document.body.classList.add(systemClasses[page.KV_API?.env?.platform ?? ''] ?? 'generic-os', 'messenger-desktop');
  setTimeout(() => document.body.classList.add('load'));
});
