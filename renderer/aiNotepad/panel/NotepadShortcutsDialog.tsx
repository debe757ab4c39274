/*
 * Lists the notepad's keyboard shortcuts in a dialog, grouped by where they work: in the list, in
 * a note or anywhere. Fixed shortcuts, formatting characters and the user's own bindings are all
 * turned into the same kind of row, which a single piece of markup then renders.
 */
import { formatAcceleratorLabel } from '../../../common/accelerators';
import { fixedShortcuts } from '../../../common/fixedShortcuts';
import { registeredShortcutIds, shortcutsById } from '../../../common/shortcutDefinitions';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import { getLocalPref } from '../../preferences/localPref';
import { resolveShortcutBindings } from '../../preferences/shortcutOverrides';
import styles from './NotepadShortcutsDialog.module.css';

interface ShortcutRow {
  /**
   * A translation key, not the text itself. It also serves as the React key, so it must be unique
   * within a group.
   */
  label: string;
  keys: string;
}

/** Characters at the start of a line that turn into formatting. ␣ is the space key. */
const markdownShortcutRows: readonly ShortcutRow[] = [
  { label: 'ai_notepad_markdown_heading', keys: '# ␣' },
  { label: 'ai_notepad_markdown_subheading', keys: '## ␣' },
  { label: 'ai_notepad_markdown_bullet', keys: '- ␣' },
  { label: 'ai_notepad_markdown_numbered', keys: '1. ␣' },
  { label: 'ai_notepad_markdown_checklist', keys: '[ ] ␣' },
];

/**
 * The notepad's global shortcuts, which also work while another program has the keyboard focus. The user can change
 * them.
 */
function notepadGlobalShortcuts(): ShortcutRow[] {
  // Reading preferences can fail. The error is logged and the list stays empty, which removes only
  // this group from the dialog and leaves the fixed shortcuts visible.
  try {
    const bindings = resolveShortcutBindings(getLocalPref());
    // Keeps the order of registeredShortcutIds. A shortcut whose formatted keys are empty is left
    // out, so there are no rows without keys.
    return registeredShortcutIds
      .map((id) => ({ definition: shortcutsById[id], keys: formatAcceleratorLabel(bindings[id]) }))
      .filter(({ definition, keys }) => definition?.category === 'notepad' && keys)
      .map(({ definition, keys }) => ({ label: definition?.labelKey ?? '', keys }));
  } catch (failure) {
    log.warn('[aiNotepad/shortcuts]', failure);
    return [];
  }
}

const fixedRows = (where: 'list' | 'note'): ShortcutRow[] =>
  fixedShortcuts
    .filter((shortcut) => shortcut.category === 'notepad' && shortcut.where === where)
    .map(({ labelKey, accelerator }) => ({ label: labelKey, keys: formatAcceleratorLabel(accelerator) }));

/**
 * The user's bindings are read again on each render, without a subscription to changes. Groups
 * without rows are dropped together with their heading.
 */
function Shortcuts() {
  const parts = [
    { title: 'ai_notepad_shortcuts_list', rows: fixedRows('list') },
    { title: 'ai_notepad_shortcuts_note', rows: [...fixedRows('note'), ...markdownShortcutRows] },
    { title: 'ai_notepad_shortcuts_anywhere', rows: notepadGlobalShortcuts() },
  ];
  return parts
    .filter(({ rows }) => rows.length)
    .map(({ title, rows }) => (
      <section key={title} className={styles.part}>
        <h3>{translator.__(title)}</h3>
        <dl>
          {rows.map(({ label, keys }) => (
            <div key={label}>
              <dt>{translator.__(label)}</dt>
              <dd>
                <kbd>{keys}</kbd>
              </dd>
            </div>
          ))}
        </dl>
      </section>
    ));
}

export function NotepadShortcutsDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  return (
    <Dialog opened={isOpen} onClose={onClose} title={translator.__('ai_notepad_shortcuts_title')}>
      <Shortcuts />
    </Dialog>
  );
}
