/**
 * CSS for the pages that the app shows as its own dialogs. The colours are variables on `:root`,
 * each with a light and a dark value, and the rules below read only these variables.
 * `light-dark()` chooses by `color-scheme`, so without that line it would stay light. With it, the
 * theme that `ShellPage` emulates decides, and an open page changes its colours without a reload.
 */
export const dialogStyle = `
:root {
  color-scheme: light dark;
  --surface: light-dark(#ffffff, #26272b);
  --raised: light-dark(#f5f6f8, #2f3035);
  --edge: light-dark(#d5d8de, #45474f);
  --text: light-dark(#1d1f23, #eceef2);
  --quiet: light-dark(#636873, #a4a9b4);
  --accent: light-dark(#2f6fe4, #5b92f0);
  --on-accent: light-dark(#ffffff, #10131a);
  --danger: light-dark(#c9302c, #f2716b);
}
* { box-sizing: border-box; }
html { background: var(--surface); height: 100%; }
body { margin: 0; height: 100%; font: 14px/20px system-ui, sans-serif; color: var(--text); cursor: default; user-select: none; }
button, input, select { font: inherit; color: inherit; }
button {
  min-height: 34px; padding: 6px 16px; border: 1px solid var(--edge); border-radius: 6px;
  background: var(--raised); overflow-wrap: anywhere;
}
button:hover:not(:disabled) { border-color: var(--quiet); }
button:active:not(:disabled) { filter: brightness(0.94); }
button:disabled { opacity: 0.5; }
button.main { background: var(--accent); border-color: var(--accent); color: var(--on-accent); font-weight: 600; }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
.buttons { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 10px; }
`;
