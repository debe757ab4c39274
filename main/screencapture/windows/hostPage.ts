import { escapeHtml } from '../../escapeHtml';
import { hostTranslator } from '../../hostTranslator';
import { pageDataUrl } from './pageDataUrl';

interface HostPage {
  title: string;
  style: string;
  body: string;
  /** JavaScript that runs in the page. It can read `input`. */
  script?: string;
  input?: unknown;
}

/** Overlays have fixed colours instead of the theme's, because they appear over any content. */
const sharedStyle = `
:root {
  --mark: #6ea6ff; --panel: #16181c; --line: #3a3f48; --ink: #ffffff; --quiet: #b6bcc6; --danger: #c9372c; --warning: #f2c14e;
  font: 400 14px/20px "Segoe UI Variable Text", "Segoe UI", system-ui, -apple-system, "Noto Sans", sans-serif;
  color: var(--ink);
}
* { box-sizing: border-box; }
html, body { width: 100%; height: 100%; margin: 0; overflow: hidden; background: transparent; user-select: none; }
button {
  display: inline-flex; align-items: center; justify-content: center; gap: 8px; height: 36px; padding: 0 16px;
  border: 1px solid transparent; border-radius: 8px; background: #2b2f37; color: inherit; font: inherit; font-weight: 600;
  white-space: nowrap; -webkit-app-region: no-drag;
}
button:hover { background: #3a3f48; }
button.main { background: var(--mark); color: #0d1b33; }
button.main:hover { background: #8db9ff; }
button:focus-visible { outline: 2px solid var(--ink); outline-offset: 2px; }
svg { width: 18px; height: 18px; fill: none; stroke: currentColor; stroke-width: 2; stroke-linecap: round; stroke-linejoin: round; }
[hidden] { display: none !important; }
`;

/**
 * Milliseconds between a click and the closing of the page. If it closed at once, the second click of a double click
 * would hit the window below.
 */
const DOUBLE_CLICK_MS = 350;

const sharedScript = `
// Ignores held keys and the second click of a double click. By then, another button may be in the place of the first.
addEventListener('keydown', (event) => {
  if (!event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}, true);
addEventListener('click', (event) => { if (event.detail > 1) event.stopImmediatePropagation(); }, true);
const leaveAfter = ({ detail }, leave) => setTimeout(leave, detail > 0 ? ${DOUBLE_CLICK_MS} : 0);
`;

/** Builds a whole page as a data URL. It appears at once, because it loads no files. */
export function hostPage({ title, style, body, script = '', input }: HostPage): string {
  // Escapes each "<", because a text with "</script>" would end the script.
  const data = JSON.stringify(input ?? null).replaceAll('<', '\\u003c');
  return pageDataUrl(`<!doctype html>
<html lang="${hostTranslator.language}"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>${sharedStyle}${style}</style></head>
<body>${body}<script>(() => { const input = ${data};${sharedScript}${script}})();</script></body></html>`);
}
