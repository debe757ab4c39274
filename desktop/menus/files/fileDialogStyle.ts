/*
 * Holds the look and the fixed markup of the file dialog as two strings: a stylesheet that extends
 * the shared `dialogStyle`, and an HTML body with the file browser and a nested question dialog.
 * Ids and classes tie the two together, and `startFileDialog` works on the same elements, so a
 * renamed id has to change in all these places. Path, places, file rows, filter options and the
 * accept label are empty here and are filled in at run time. The labels are English and double as
 * lookup keys for `translateMarkup`.
 */
import { dialogStyle } from '../pages/dialogStyle';

/**
 * `dialogStyle` comes first, so that rules here win over equally specific ones. The `minmax(0,
 * 1fr)` tracks let `#files` and `#places` scroll instead of stretching the page.
 * `contain-intrinsic-height` repeats the row height of 32px, so rows skipped by
 * `content-visibility` keep their space. `[hidden]` needs `!important`, because rules such as
 * `#fields` set `display` and would otherwise keep a hidden element visible. The `dialog` rule
 * leaves `display` alone, since a value there would show the question even while it is closed.
 */
export const fileDialogStyle = `${dialogStyle}
#browser { display: grid; height: 100%; grid-template: auto minmax(0, 1fr) auto / 184px minmax(0, 1fr); }
header { grid-column: 1 / -1; display: flex; align-items: center; gap: 8px; padding: 10px 12px; border-bottom: 1px solid var(--edge); }
header button { min-height: 30px; padding: 4px 10px; flex: none; }
#path { display: flex; flex: 1 1 auto; min-width: 0; overflow: hidden; justify-content: flex-end; margin-right: auto; max-width: max-content; }
#path button { border-color: transparent; background: none; max-width: 180px; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
#path button:last-child { font-weight: 600; }
#path button:focus-visible, #places button:focus-visible { outline-offset: -2px; }
svg { width: 18px; height: 18px; flex: none; fill: none; stroke: currentColor; stroke-width: 1.6; stroke-linecap: round; stroke-linejoin: round; }
#up svg { display: block; }
#places { overflow: auto; padding: 8px; background: var(--raised); border-right: 1px solid var(--edge); }
#places button { display: block; width: 100%; min-height: 32px; padding: 5px 10px; border: 0; background: none; text-align: start; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
#places button:hover { background: color-mix(in srgb, var(--text) 7%, transparent); }
#places button[aria-current=true] { background: color-mix(in srgb, var(--accent) 18%, transparent); font-weight: 600; }
#files { overflow: auto; padding: 6px; }
#files:focus-visible { outline: 1px solid color-mix(in srgb, var(--accent) 55%, transparent); outline-offset: -1px; }
.row { display: grid; grid-template-columns: 18px minmax(0, 1fr) 76px 132px; gap: 10px; align-items: center; height: 32px; padding: 0 10px; border-radius: 6px; content-visibility: auto; contain-intrinsic-height: 32px; }
.row:hover { background: color-mix(in srgb, var(--text) 6%, transparent); }
.row span { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.row .fact { color: var(--quiet); font-size: 12px; text-align: end; }
.row.folder svg { color: var(--accent); fill: color-mix(in srgb, var(--accent) 22%, transparent); }
.row[aria-selected=true] { background: var(--accent); color: var(--on-accent); }
.row[aria-selected=true] :is(svg, .fact) { color: inherit; }
.empty { margin: 48px 24px; text-align: center; color: var(--quiet); }
footer { grid-column: 1 / -1; padding: 12px; border-top: 1px solid var(--edge); display: grid; gap: 10px; }
#fields { display: flex; align-items: center; gap: 10px; }
#fields label { display: contents; }
input[type=text], select { min-height: 34px; padding: 5px 10px; border: 1px solid var(--edge); border-radius: 6px; background: var(--surface); min-width: 0; }
input[type=text]:focus-visible { outline-offset: -1px; }
#name { flex: 1 1 auto; }
select { flex: 0 1 220px; text-overflow: ellipsis; }
#end { display: flex; align-items: center; gap: 16px; min-height: 34px; }
#hidden { display: flex; align-items: center; gap: 8px; color: var(--quiet); flex: none; }
#hidden input { width: 16px; height: 16px; margin: 0; accent-color: var(--accent); }
#problem { flex: 1; margin: 0; color: var(--danger); text-align: end; overflow-wrap: anywhere; }
.buttons { flex-wrap: nowrap; flex: none; }
dialog { width: 400px; max-width: 90%; padding: 20px; border: 1px solid var(--edge); border-radius: 10px; background: var(--surface); color: inherit; }
dialog::backdrop { background: rgb(0 0 0 / 35%); }
dialog p { margin: 0 0 6px; overflow-wrap: anywhere; }
dialog p:first-child { font-weight: 600; }
dialog input { width: 100%; margin-top: 8px; }
dialog .buttons { margin-top: 18px; }
[hidden] { display: none !important; }
`;

/**
 * A label must fill the whole space between two tags, with no line break or padding, or
 * `translateMarkup` won't find it among its keys. The buttons in `#ask` aren't inside a form, so
 * they don't close the dialog by themselves: a script has to do that, and their values `no` and
 * `yes` tell the answers apart. The first paragraph of `#ask` holds the question.
 */
export const fileDialogBody = `
<main id="browser">
  <header>
    <button id="up" aria-label="Parent folder" title="Parent folder"><svg viewBox="0 0 18 18"><path d="M9 14.5v-11M4.5 8 9 3.5 13.5 8"/></svg></button>
    <nav id="path" aria-label="Folder"></nav>
    <button id="new">New Folder</button>
  </header>
  <nav id="places" aria-label="Places"></nav>
  <div id="files" role="listbox" tabindex="0" aria-label="Files"></div>
  <footer>
    <div id="fields"><label for="name">Name</label><input id="name" type="text" spellcheck="false" autocomplete="off"><select id="filter" aria-label="File type"></select></div>
    <div id="end">
      <label id="hidden"><input type="checkbox">Show hidden files</label>
      <p id="problem" role="alert"></p>
      <div class="buttons"><button id="cancel">Cancel</button><button id="accept" class="main"></button></div>
    </div>
  </footer>
</main>
<dialog id="ask"><p></p><p></p><input type="text" aria-label="Name" spellcheck="false"><div class="buttons"><button value="no">Cancel</button><button class="main" value="yes"></button></div></dialog>`;
