/*
 * Runs the file dialog inside its page. The page offers a single `draw` method through the link,
 * and `draw` stores the view, fills the controls and opens the first folder. `open` asks for a
 * folder's contents, and `drawList` turns them into `shown`, the filtered entries to which
 * `chosen` and `current` refer by index. `accept` and `createFolder` send their requests through
 * the link and hand the answer to `follow`, which opens a folder, shows a problem, asks about
 * replacing a file or finishes. Event handlers are attached before `draw` runs, but most of them
 * read the `view` and `folder` that it sets.
 */
import type { PageLink } from '../pages/startPageLink';
import type { Choice, FolderEntry, FolderView, Place } from './FileBrowser';
import type { DialogTexts } from './fileDialogTexts';

export interface FileDialogView {
  isSave: boolean;
  isMultiple: boolean;
  /**
   * Decides which kind of entry fills the name field when it is selected: folders if true, files
   * if false.
   */
  wantsFolders: boolean;
  showsHidden: boolean;
  /**
   * If this is empty, the button shows the translated “Save” or “Open”.
   */
  buttonLabel: string;
  folder: string;
  /**
   * In a save dialog, this is the suggested file name. Otherwise, the entry with exactly this name
   * is selected, if the folder shows one.
   */
  name: string;
  /** Extensions without their dot. An empty extension matches every file. */
  filters: Array<{ name: string; extensions: string[] }>;
  places: Place[];
  words: DialogTexts;
  /** Dates and sizes use this language, because the browser's own language may be English. */
  locale: string;
}

/** Starts the file dialog. This function is passed to the page as a string, so it can't use imports or closures. */
export function startFileDialog(link: PageLink): void {
  const find = <Kind extends HTMLElement>(selector: string) => document.querySelector(selector) as Kind;
  const [list, nameField, filterField] = [
    find('#files'),
    find<HTMLInputElement>('#name'),
    find<HTMLSelectElement>('#filter'),
  ];
  const hiddenBox = find<HTMLInputElement>('#hidden input');
  const folderSign = '<path d="M2 4.5h4.6l1.6 2H16v8H2z"/>';
  const fileSign = '<path d="M4 2.5h6.5L14 6v9.5H4zM10.5 2.5V6H14"/>';

  let view: FileDialogView;
  let dates: Intl.DateTimeFormat;
  let folder: FolderView;
  // The entries that pass the filters, in row order: row 3 of the list shows `shown[3]`.
  let shown: FolderEntry[] = [];
  let chosen = new Set<number>();
  // -1 means that no row is current, so the first press of the down arrow gives index 0.
  let current = -1;
  // The fixed end of a Shift selection. Only a choice without a range moves it, so repeated Shift
  // clicks grow or shrink the same range.
  let anchor = 0;
  let typed = '';
  let typedAt = 0;

  function make(name: string, className: string, text = ''): HTMLElement {
    const made = document.createElement(name);
    made.className = className;
    made.textContent = text;
    return made;
  }

  /**
   * Translates a text, except for a name in quotation marks, such as “a.txt”. `given` replaces `{name}` in the text.
   */
  function say(text: string, given?: string): string {
    const name = given ?? /“(.*)”/s.exec(text)?.[1] ?? '';
    // With `given`, the text already is a key. Without it, “a.txt” in quotation marks becomes
    // “{name}”, so one translation serves every file name.
    const key = given === undefined ? text.replace(/“.*”/s, '“{name}”') : text;
    // A text without a translation is shown as it is. The replacement is a function because
    // `replace` would interpret characters such as `$&` in a plain string, and file names can
    // contain them.
    return (view.words[key] ?? key).replace('{name}', () => name);
  }

  function sizeText(bytes: number): string {
    const units = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte'];
    // For 1,500,000 bytes, the logarithm is about 6.18, a third of it is 2.06, and step 2 gives
    // 1.5 megabytes. `Math.max` avoids the logarithm of 0, and `Math.min` keeps larger sizes in
    // terabytes.
    const step = Math.min(Math.floor(Math.log10(Math.max(bytes, 1)) / 3), units.length - 1);
    const format = {
      style: 'unit',
      unit: units[step],
      unitDisplay: 'short',
      maximumFractionDigits: step > 1 ? 1 : 0,
    } as const;
    return new Intl.NumberFormat(view.locale, format).format(bytes / 1000 ** step);
  }

  function passes({ name, isFolder, isHidden }: FolderEntry): boolean {
    if (isHidden && !hiddenBox.checked) return false;
    // Without filters, `selectedIndex` is -1 and the fallback matches every file.
    const extensions = view.filters[filterField.selectedIndex]?.extensions ?? [''];
    // Folders pass every filter so that the user can still navigate. The added dot means that
    // “png” matches “a.PNG” but not “mypng”.
    return isFolder || extensions.some((each) => !each || name.toLowerCase().endsWith(`.${each.toLowerCase()}`));
  }

  function rowOf(entry: FolderEntry, index: number): HTMLElement {
    const row = make('div', entry.isFolder ? 'row folder' : 'row');
    // This must come before `append`, because setting `innerHTML` replaces all contents of the
    // row. File names are added with `textContent`, so a “<” in them stays text.
    row.innerHTML = `<svg viewBox="0 0 18 18" aria-hidden="true">${entry.isFolder ? folderSign : fileSign}</svg>`;
    const name = make('span', 'name', entry.name);
    name.title = entry.name;
    const size = make('span', 'fact', entry.isFolder ? '' : sizeText(entry.size));
    row.append(name, size, make('span', 'fact', entry.changedAt ? dates.format(entry.changedAt) : ''));
    row.role = 'option';
    // `choose` refers to this ID in `aria-activedescendant`, because the focus stays on the list
    // and not on a row.
    row.id = `row-${index}`;
    return row;
  }

  function drawList(): void {
    shown = folder.entries.filter(passes);
    const nothing = say(folder.problem || (view.wantsFolders ? 'No folders here' : 'No matching files'));
    // The message has no `row` class, so the mouse handlers ignore clicks on it.
    list.replaceChildren(...(shown.length > 0 ? shown.map(rowOf) : [make('p', 'empty', nothing)]));
    list.scrollTop = 0;
    // The old indexes would point to different entries in the new list.
    chosen = new Set();
    current = -1;
    list.removeAttribute('aria-activedescendant');
  }

  function markChosen(): void {
    for (const [index, row] of [...list.children].entries()) row.ariaSelected = String(chosen.has(index));
    const names = [...chosen].map((index) => shown[index]).filter((entry) => entry !== undefined);
    // Only entries of the kind that the dialog returns count here. Selecting a folder while
    // opening files therefore empties the name field.
    const wanted = names.filter(({ isFolder }) => isFolder === view.wantsFolders);
    // When the user selects a folder in a save dialog, the typed file name must stay.
    if (!view.isSave || wanted.length > 0) nameField.value = wanted.length === 1 ? (wanted[0]?.name ?? '') : '';
    // With several entries, the name field stays empty and only the placeholder shows their
    // number. `accept` then uses the selection, because no name is typed.
    nameField.placeholder = wanted.length > 1 ? say('{name} selected', String(wanted.length)) : '';
    find('#problem').textContent = '';
  }

  function choose(index: number, { shiftKey = false, ctrlKey = false } = {}): void {
    // Also covers -1, which `chooseTyped` passes when no name matches. The selection then stays as
    // it is.
    if (!shown[index]) return;
    const isAdded = view.isMultiple && ctrlKey;
    if (view.isMultiple && shiftKey) {
      const [from, to] = [Math.min(anchor, index), Math.max(anchor, index)];
      // With the anchor at 5 and a click on row 2, the range has 5 - 2 + 1 = 4 rows: 2, 3, 4 and
      // 5.
      chosen = new Set(Array.from({ length: to - from + 1 }, (_, at) => from + at));
    } else {
      if (!isAdded) chosen = new Set();
      // `delete` returns false if the row wasn't selected, and then it is added. A row is
      // therefore only deselected with Ctrl, since otherwise the set has just been emptied.
      if (!chosen.delete(index)) chosen.add(index);
      anchor = index;
    }
    current = index;
    list.setAttribute('aria-activedescendant', `row-${index}`);
    list.children[index]?.scrollIntoView({ block: 'nearest' });
    markChosen();
  }

  function drawPath(): void {
    const parts = folder.path.split('/').filter(Boolean);
    // For “/home/ann”, the steps are “/home” and “/home/ann”. The button for “/” is added
    // separately, because splitting the path leaves no part for it.
    const steps = parts.map((name, index) => ({ name, path: `/${parts.slice(0, index + 1).join('/')}` }));
    const buttons = [{ name: '/', path: '/' }, ...steps].map(({ name, path }) => {
      const button = make('button', '', name);
      button.title = path;
      button.addEventListener('click', () => open(path));
      return button;
    });
    find('#path').replaceChildren(...buttons);
    find<HTMLButtonElement>('#up').disabled = folder.parent === folder.path;
    for (const place of find('#places').children)
      place.ariaCurrent = String((place as HTMLElement).title === folder.path);
  }

  async function open(path: string): Promise<void> {
    folder = await link.ask<FolderView>('read', path);
    find('#problem').textContent = '';
    // The name came from a selection in the previous folder. In a save dialog, it is kept so that
    // the user can name the file first and then look for a folder.
    if (!view.isSave) nameField.value = '';
    drawPath();
    drawList();
    // The user may be typing a name while the folder loads, so the focus isn't taken from that
    // field.
    if (document.activeElement !== nameField) list.focus();
  }

  /**
   * Asks the user a question. Resolves with the text that the user has typed, which is empty if the question has no
   * text field. Resolves with null when the user cancels.
   */
  function question(texts: { title: string; detail: string; accept: string; name?: string }): Promise<string | null> {
    const dialog = find<HTMLDialogElement>('#ask');
    const [title, detail] = dialog.querySelectorAll('p');
    const field = find<HTMLInputElement>('#ask input');
    const [no, yes] = dialog.querySelectorAll('button');
    if (!title || !detail || !no || !yes) return Promise.resolve(null);
    [title.textContent, detail.textContent, yes.textContent] = [texts.title, texts.detail, texts.accept];
    field.hidden = texts.name === undefined;
    field.value = texts.name ?? '';
    // The element is reused and keeps its last value. After an earlier “yes”, closing it with
    // Escape would otherwise count as consent.
    dialog.returnValue = '';
    dialog.showModal();
    // Without a text field, the refusing button gets the focus, so pressing Enter at once doesn't
    // replace a file.
    if (field.hidden) no.focus();
    else field.select();
    // Assigning `onclick` replaces the handler of the previous question, whereas
    // `addEventListener` would add another one each time.
    no.onclick = () => dialog.close('no');
    yes.onclick = () => dialog.close('yes');
    field.onkeydown = (event) => {
      if (event.key !== 'Enter') return;
      // Otherwise, Enter would also press the button that has the focus again when the question closes.
      event.preventDefault();
      dialog.close('yes');
    };
    return new Promise((resolve) => {
      dialog.onclose = () => resolve(dialog.returnValue === 'yes' ? field.value : null);
    });
  }

  async function follow(choice: Choice): Promise<void> {
    if (choice.kind === 'folder') await open(choice.path);
    else if (choice.kind === 'done') await link.ask('finish', choice.paths);
    else if (choice.kind === 'problem') find('#problem').textContent = say(choice.text);
    else {
      const title = say('“{name}” already exists. Do you want to replace it?', choice.name);
      const detail = say('Its current contents will be lost.');
      // Consent to a question without a text field gives an empty string, so the answer must be
      // compared with null and not tested for truth.
      if ((await question({ title, detail, accept: say('Replace') })) !== null) await link.ask('finish', [choice.path]);
    }
  }

  async function accept(): Promise<void> {
    const names = [...chosen].map((index) => shown[index]?.name ?? '');
    // A typed name takes precedence over the selection. In a save dialog, an empty field sends no
    // names, so a selected folder isn't mistaken for the file name.
    const wanted = nameField.value.trim() ? [nameField.value.trim()] : view.isSave ? [] : names;
    await follow(await link.ask<Choice>('choose', folder.path, wanted, filterField.selectedIndex));
  }

  async function createFolder(): Promise<void> {
    const name = await question({
      title: say('New folder'),
      detail: say('In {name}', folder.path),
      accept: say('Create'),
      name: say('New Folder'),
    });
    if (name !== null) await follow(await link.ask<Choice>('createFolder', folder.path, name));
  }

  function enter(): void {
    const entry = shown[current];
    // Removing the final slash matters at the root: “/” and “etc” give “/etc”, not “//etc”. If
    // several entries are selected, they are accepted together instead.
    if (entry?.isFolder && chosen.size === 1) void open(`${folder.path.replace(/\/$/, '')}/${entry.name}`);
    else void accept();
  }

  function onListKey(event: KeyboardEvent): void {
    // A height of 400 gives 12 - 1 = 11 rows per page. The minimum of 1 keeps the page keys
    // working in a very low list.
    const page = Math.max(Math.floor(list.clientHeight / 32) - 1, 1);
    const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: page, PageUp: -page };
    const ends: Record<string, number> = { Home: 0, End: shown.length - 1 };
    const step = steps[event.key];
    // The target stays inside the list: from row 9 of 10, counted from 0, the down arrow gives 9
    // again. For other keys, it is undefined.
    const target = ends[event.key] ?? (step && Math.min(Math.max(current + step, 0), shown.length - 1));
    // Alt is excluded because Alt+Up opens the parent folder in the window's own key handler.
    if (target !== undefined && !event.altKey) choose(target, { shiftKey: event.shiftKey });
    else if (event.key === 'Enter') enter();
    else if (event.key === 'Backspace') void open(folder.parent);
    else if (event.key === 'a' && event.ctrlKey && view.isMultiple) {
      chosen = new Set(shown.keys());
      markChosen();
    } else if ([...event.key].length === 1 && !event.ctrlKey && !event.altKey) chooseTyped(event);
    else return;
    // Keeps the browser from also scrolling the list. Keys that aren't handled have returned
    // before this.
    event.preventDefault();
  }

  /** Selects the first name that starts with the letters that the user has quickly typed. */
  function chooseTyped({ key, timeStamp }: KeyboardEvent): void {
    // “r” and then “e” within 900 ms search for “re”. After a longer pause, “e” starts a new
    // search.
    typed = timeStamp - typedAt < 900 ? typed + key : key;
    typedAt = timeStamp;
    choose(shown.findIndex(({ name }) => name.toLowerCase().startsWith(typed.toLowerCase())));
  }

  list.addEventListener('keydown', onListKey);
  list.addEventListener('mousedown', (event) => {
    const row = (event.target as Element).closest('.row');
    if (row) choose([...list.children].indexOf(row), event);
  });
  // The mouse presses of the double click have already selected the row, so `enter` can use the
  // current one.
  list.addEventListener('dblclick', (event) => (event.target as Element).closest('.row') && enter());
  nameField.addEventListener('keydown', (event) => event.key === 'Enter' && accept());
  nameField.addEventListener('input', () => {
    // A typed name replaces the selection. `markChosen` isn't used here, because it could
    // overwrite what the user is typing.
    chosen = new Set();
    for (const row of list.children) row.ariaSelected = 'false';
  });
  filterField.addEventListener('change', drawList);
  hiddenBox.addEventListener('change', drawList);
  find('#up').addEventListener('click', () => open(folder.parent));
  find('#new').addEventListener('click', createFolder);
  find('#accept').addEventListener('click', accept);
  // An empty list of paths means that the user has cancelled.
  find('#cancel').addEventListener('click', () => link.ask('finish', []));
  window.addEventListener('keydown', (event) => {
    // While a question is open, Escape must close only the question and not the whole dialog.
    if (find<HTMLDialogElement>('#ask').open) return;
    if (event.key === 'Escape') void link.ask('finish', []);
    else if (event.altKey && event.key === 'ArrowUp') void open(folder.parent);
    else if (event.ctrlKey && event.key === 'h') hiddenBox.click();
    else if (event.ctrlKey && event.key === 'l') nameField.select();
  });

  link.offer({
    async draw(given: FileDialogView, room: { width: number; height: number }) {
      // This must come first, because `say`, `passes` and `open` read `view`.
      view = given;
      dates = new Intl.DateTimeFormat(view.locale, { dateStyle: 'medium' });
      hiddenBox.checked = view.showsHidden;
      list.ariaMultiSelectable = String(view.isMultiple);
      filterField.replaceChildren(...view.filters.map(({ name }) => new Option(name)));
      filterField.hidden = view.filters.length === 0;
      find('#accept').textContent = view.buttonLabel || say(view.isSave ? 'Save' : 'Open');
      const places = view.places.map(({ name, path }) => {
        const button = make('button', '', say(name));
        button.title = path;
        button.addEventListener('click', () => open(path));
        return button;
      });
      find('#places').replaceChildren(...places);
      await open(view.folder);
      // Set only after `open`, which empties this field unless the dialog is for saving.
      nameField.value = view.name;
      if (view.isSave) {
        nameField.focus();
        // Selects the name without its extension, because users usually change only that.
        nameField.setSelectionRange(0, view.name.lastIndexOf('.') > 0 ? view.name.lastIndexOf('.') : view.name.length);
      } else {
        const index = shown.findIndex(({ name }) => name === view.name);
        if (index >= 0) choose(index);
      }
      // The size that the dialog wants: in a room of 800 by 600, it is 760 by 540. Larger rooms
      // give at most 860 by 560.
      return {
        width: Math.min(860, Math.round(room.width * 0.95)),
        height: Math.min(560, Math.round(room.height * 0.9)),
      };
    },
  });
}
