/*
 * Builds a complete HTML document from a company, a title and a piece of body markup. The title
 * and the company's name are escaped on their way into the template, while the content goes in
 * unchanged so that callers can pass tags. Callers therefore run their own values through the
 * exported escape function first, as `webPage` does with the pathname. Styles are inline and the
 * icon is an empty data URL, so the frame itself requests no further files.
 */
import type { Company } from '../company/Company';

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/**
 * Replaces all marks in a single pass, so the ampersand of a new entity isn't escaped again: `<b>`
 * becomes `&lt;b&gt;`. Quotes are covered too, which makes the result usable in quoted attributes.
 */
export const escapeHtml = (value: string): string => value.replace(/[&<>"']/g, (mark) => ENTITIES[mark] ?? mark);

/**
 * `ACCENT` is a placeholder that `pageFrame` fills in. Replacing a string pattern changes just the
 * first occurrence, so the word must appear here once, and the other rules refer to
 * `var(--accent)`.
 */
const STYLES = `
  :root { color-scheme: light dark; --accent: ACCENT; --ink: #1d2523; --muted: #66726f; --card: #fff; --line: #dfe5e3; }
  @media (prefers-color-scheme: dark) { :root { --ink: #eef3f1; --muted: #9fadaa; --card: #1c2422; --line: #35413e; } }
  * { box-sizing: border-box; }
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 24px; color: var(--ink);
    background: color-mix(in srgb, var(--accent) 12%, Canvas); font: 16px/1.5 system-ui, sans-serif; }
  main { width: min(400px, 100%); padding: 32px; border-radius: 16px; background: var(--card);
    box-shadow: 0 1px 2px #0002, 0 12px 40px #0001; }
  .mark { width: 44px; height: 44px; display: grid; place-items: center; border-radius: 12px; color: #fff;
    background: var(--accent); font-size: 20px; font-weight: 650; }
  h1 { margin: 20px 0 4px; font-size: 22px; line-height: 1.3; letter-spacing: -0.01em; }
  p { margin: 0 0 24px; color: var(--muted); overflow-wrap: anywhere; }
  p:last-child { margin: 0; }
  label { display: block; margin-bottom: 6px; font-size: 14px; font-weight: 600; }
  select, input { width: 100%; height: 44px; margin-bottom: 20px; padding: 0 12px; border: 1px solid var(--line);
    border-radius: 10px; color: inherit; background: transparent; font: inherit; }
  option { color: #1d2523; }
  .actions { display: flex; gap: 12px; }
  button { flex: 1; height: 44px; border: 1px solid var(--line); border-radius: 10px; color: inherit;
    background: transparent; font: inherit; font-weight: 600; cursor: pointer; }
  button.main { border-color: transparent; color: #fff; background: var(--accent); }
  button:hover { filter: brightness(1.06); }
  :focus-visible { outline: 3px solid color-mix(in srgb, var(--accent) 50%, transparent); outline-offset: 2px; }
`;

export function pageFrame(company: Company, title: string, content: string): string {
  const { name, theme } = company.seed;
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${escapeHtml(title)} – ${escapeHtml(name)}</title>
<style>${STYLES.replace('ACCENT', theme.brand_primary ?? '#2f6f5e')}</style>
<main>
  <div class="mark" aria-hidden="true">${escapeHtml(name.slice(0, 1))}</div>
  <h1>${escapeHtml(title)}</h1>
  ${content}
</main>
</html>`;
}
