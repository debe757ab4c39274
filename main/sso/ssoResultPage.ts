/*
 * Builds the page that the browser shows after a sign-in through the local server.
 * `ssoResultPageOptions` first turns whatever the main page has sent into a complete set of texts
 * and a colour, and `renderSsoResultPage` then inserts them into the HTML. The renderer relies on
 * that order: it escapes the texts, but it puts the colour into the styles as it is.
 */
import { z } from 'zod';
import { cutText } from '../../common/cutText';
import { escapeHtml } from '../escapeHtml';

const ACCENT_COLOR = '#558A42';
const ERROR_COLOR = '#A63244';
/**
 * Counted in characters of the original message, before escaping makes it longer.
 */
const DETAIL_LENGTH = 300;

/** Returns the value if it is a hexadecimal colour, and null otherwise. Other text could add styles to the page. */
function safeColor(value: unknown): string | null {
  // A value that isn't a string becomes empty text, which the pattern rejects, so the result is
  // null.
  const color = typeof value === 'string' ? value.trim() : '';
  // The pattern must cover the whole value. Without `$`, `#fff;} body { display: none` would pass
  // because of its beginning. Only 3, 6 or 8 digits are accepted, so `#12345` gives null.
  return /^#([0-9a-f]{3}|[0-9a-f]{6}|[0-9a-f]{8})$/i.test(color) ? color : null;
}

/** A text of the result page, translated by the main page. If it is missing or empty, the English text is used. */
const text = (english: string) => z.string().min(1).catch(english);
/**
 * A value that can't be read as a record, such as `undefined`, becomes `{}`. The fields inside
 * then get their own defaults, so parsing `{ theme: {} }` still gives all the texts.
 */
const anyRecord = z.record(z.string(), z.unknown()).catch({});

/** Replaces missing and invalid options by their defaults. */
export const ssoResultPageOptions = anyRecord.pipe(
  z.object({
    strings: anyRecord.pipe(
      z.object({
        title: text('Signed in'),
        status: text('Signed in'),
        heading: text("You're signed in"),
        body: text('Return to Dadizi Desktop to start using it.'),
        hint: text('You can close this tab.'),
        errorTitle: text('Sign-in failed'),
        errorStatus: text('Not signed in'),
        errorHeading: text("Sign-in didn't complete"),
        errorBody: text('Return to Dadizi Desktop and try again.'),
      }),
    ),
    theme: anyRecord.pipe(
      z.object({
        accent: z
          .unknown()
          .optional()
          .transform((value) => safeColor(value) ?? ACCENT_COLOR),
      }),
    ),
  }),
);
export type SsoResultPageOptions = z.output<typeof ssoResultPageOptions>;

/**
 * `--outcome` is not defined here. `renderSsoResultPage` sets it in front of these styles, and it
 * colours the dot in the status label and the left edge of the error detail.
 */
const styles = `
  :root { color-scheme: light dark; --text: #1f2328; --quiet: #59636e; --page: #ffffff; --panel: #f4f5f7; --line: #d9dde2; }
  @media (prefers-color-scheme: dark) {
    :root { --text: #f0f2f4; --quiet: #a9b1ba; --page: #1b1d20; --panel: #25282c; --line: #3a3f45; }
  }
  body {
    margin: 0; min-height: 100vh; display: grid; place-items: center;
    background: var(--page); color: var(--text); font: 16px/1.5 "Segoe UI", system-ui, sans-serif;
  }
  main { box-sizing: border-box; width: 100%; max-width: 560px; padding: 32px 24px; }
  .status {
    display: inline-flex; align-items: center; gap: 8px; padding: 4px 12px;
    border: 1px solid var(--line); border-radius: 999px; font-size: 14px; font-weight: 600;
  }
  .status::before { content: ""; width: 8px; height: 8px; border-radius: 50%; background: var(--outcome); }
  h1 { margin: 20px 0 8px; font-size: 36px; line-height: 1.2; }
  p { margin: 0 0 8px; }
  .hint { color: var(--quiet); }
  .detail {
    margin-top: 20px; padding: 12px 16px; overflow-wrap: anywhere; background: var(--panel);
    border: 1px solid var(--line); border-left: 4px solid var(--outcome); border-radius: 6px;
  }
  @media (max-width: 520px) { h1 { font-size: 28px; } }
`;

export function renderSsoResultPage(
  failed: boolean,
  detail: string | undefined,
  { strings, theme }: SsoResultPageOptions,
): string {
  // Both variants have the same four fields, so the template below doesn't need to know which one
  // it shows. The hint is used only after a success.
  const shown = failed
    ? { title: strings.errorTitle, status: strings.errorStatus, heading: strings.errorHeading, body: strings.errorBody }
    : strings;
  // The text is cut first and escaped afterwards. In the other order, the cut could fall inside an
  // entity such as `&lt;` and leave a broken piece on the page. A failure without a detail gives
  // an empty value here, which the template replaces with empty text.
  const end = failed
    ? detail && `<div class="detail">${escapeHtml(cutText(detail, DETAIL_LENGTH))}</div>`
    : `<p class="hint">${escapeHtml(strings.hint)}</p>`;
  // Each text passes through `escapeHtml`, because the translations and the identity provider's
  // message come from outside this module. A new text in this template needs the same treatment.
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="referrer" content="no-referrer">
<title>${escapeHtml(shown.title)}</title>
<style>:root { --outcome: ${failed ? ERROR_COLOR : theme.accent}; }${styles}</style>
</head>
<body>
<main>
<div class="status">${escapeHtml(shown.status)}</div>
<h1>${escapeHtml(shown.heading)}</h1>
<p>${escapeHtml(shown.body)}</p>
${end || ''}
</main>
</body>
</html>
`;
}
