/*
 * Builds a complete HTML page as one string, with colours, texts, logo and duration taken from the
 * host's branding. The branding may have any shape, so `given` looks up each value and the code
 * after it checks the type. An unusable colour, text or duration gives way to a default, while an
 * unusable logo is left out. The page has no timer of its own: its bar only shows the time
 * passing, and clicks are reported through `window.meetingToast`, which the window's preload
 * script has to provide.
 */
import { randomUUID } from 'node:crypto';
import { isPlainObject } from '../../../../common/isRecord';
import { DEFAULT_BRANDING } from '../../../../common/zozuri/branding';
import { escapeHtml, sanitizeCssColor } from '../transcript/markupSanitizers';

const DEFAULT_AUTO_CLOSE_MS = DEFAULT_BRANDING.timing.toastAutoCloseMs;

interface Options {
  branding?: unknown;
  autoCloseMs?: number;
}

/**
 * Returns the default page of the toast. Used when the host has no page of its own, or when that page can't be loaded.
 */
export function buildToastHTML({ branding, autoCloseMs }: Options = {}): string {
  // Reads `branding[group][name]` without throwing. If the branding or the group isn't a plain
  // object, as with `colors: null`, the result is undefined and the caller falls back.
  const given = (group: string, name: string): unknown => {
    const values = isPlainObject(branding) ? branding[group] : null;
    return isPlainObject(values) ? values[name] : undefined;
  };
  const color = (name: keyof typeof DEFAULT_BRANDING.colors) =>
    sanitizeCssColor(given('colors', name), DEFAULT_BRANDING.colors[name]);
  // Only a string replaces the default, so a `toastBody` of 7 is ignored. An empty string counts
  // as given and leaves that text blank.
  const text = (name: keyof typeof DEFAULT_BRANDING.strings) => {
    const value = given('strings', name);
    return escapeHtml(typeof value === 'string' ? value : DEFAULT_BRANDING.strings[name]);
  };
  // The order sets the priority: the caller's duration comes before the branding's, and the
  // default applies if neither is a positive finite number. With NaN from the caller and 2000.4 in
  // the branding, the bar runs for 2000 ms.
  const times = [autoCloseMs, given('timing', 'toastAutoCloseMs')];
  const life = times.find((time): time is number => typeof time === 'number' && Number.isFinite(time) && time > 0);
  const logo = given('icons', 'toastLogoSvg');
  // The name must end right after `svg`, and any other markup, such as an `<img>`, leaves the icon
  // out. The logo isn't escaped, because it would then appear as text.
  const icon = typeof logo === 'string' && /^<svg[\s>]/i.test(logo.trim()) ? `<span id="icon">${logo}</span>` : '';
  // Some Linux desktops don't support transparent windows, so the toast gets a solid background.
  const edge = process.platform === 'linux' ? color('toastBackground') : 'transparent';
  // The company's logo is inserted as HTML and could contain scripts. With this `nonce`, the browser runs only the
  // page's own script.
  const nonce = randomUUID();
  // The close button lies inside the card, so its handler stops the event. Otherwise one click
  // would report `dismissed` and then also `clicked`. The card is excluded from the body's drag
  // region because such a region swallows clicks.
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'; script-src 'nonce-${nonce}'">
<style>
* { box-sizing: border-box; }
html, body { height: 100%; margin: 0; overflow: hidden; background: ${edge}; }
body { padding: 4px; font: 13px/1.35 system-ui, sans-serif; user-select: none; -webkit-app-region: drag; }
#card { position: relative; display: flex; align-items: center; gap: 12px; height: 100%; padding: 8px 12px 10px 14px; overflow: hidden; border-radius: 10px; background: ${color('toastBackground')}; color: ${color('toastText')}; cursor: pointer; -webkit-app-region: no-drag; }
#icon, #icon svg { display: block; width: 28px; height: 28px; flex: none; }
#texts { flex: 1; min-width: 0; }
#texts div { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
#title { font-weight: 600; }
#body { opacity: 0.8; }
#close { width: 28px; height: 28px; flex: none; border: 0; border-radius: 6px; background: none; color: inherit; font-size: 18px; line-height: 1; cursor: pointer; }
#close:hover { background: color-mix(in srgb, currentcolor 15%, transparent); }
#bar { position: absolute; inset: auto 0 0; height: 3px; background: linear-gradient(90deg, ${color('primary')}, ${color('accent')}); transform-origin: left; animation: fill ${Math.round(life ?? DEFAULT_AUTO_CLOSE_MS)}ms linear both; }
@keyframes fill { from { transform: scaleX(0); } }
</style>
</head>
<body>
<div id="card">${icon}<div id="texts"><div id="title">${text('toastTitle')}</div><div id="body">${text('toastBody')}</div></div><button id="close" type="button" aria-label="${text('toastCloseAria')}">×</button><div id="bar"></div></div>
<script nonce="${nonce}">
document.getElementById('card').addEventListener('click', () => window.meetingToast.clicked());
document.getElementById('close').addEventListener('click', (event) => {
  event.stopPropagation();
  window.meetingToast.dismissed();
});
</script>
</body>
</html>`;
}
