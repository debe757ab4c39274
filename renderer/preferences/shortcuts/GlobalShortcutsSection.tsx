/*
 * Lists the global shortcuts with a field for recording new keys, followed by the fixed shortcuts,
 * which are only for reading. The component keeps no state of its own: bindings and registration
 * results come in as props, and changes and resets go back to the parent through callbacks. The
 * gates of the tenant decide in both parts what is shown.
 */
import { Button } from '@mantine/core';
import { formatAcceleratorLabel } from '../../../common/accelerators';
import { type FixedShortcut, fixedShortcuts } from '../../../common/fixedShortcuts';
import { type ShortcutBindings, shortcutDefinitions } from '../../../common/shortcutDefinitions';
import { ALL_SHORTCUT_GATES_OPEN, isShortcutGateOpen, type ShortcutGates } from '../../../common/shortcutRules';
import controls from '../../foundation/controls/controls.module.css';
import { translator } from '../../foundation/text/translator';
import styles from '../preferences.module.css';
import { PreferenceSection } from '../tabs/PreferenceSection';
import { ShortcutRecorderField } from './ShortcutRecorderField';

interface GlobalShortcutsSectionProps {
  shortcuts: ShortcutBindings;
  /** Keyed by shortcut ID: whether the host could register the shortcut. */
  registration: Record<string, unknown>;
  tenantGates?: ShortcutGates;
  validate: (id: string, accelerator: string) => string | null;
  onChange: (id: string, accelerator: string) => void;
  onReset: (id: string) => void;
  onResetAll: () => void;
  onListening: (on: boolean) => void;
}

/**
 * Sets the order of the lists on the screen. The second value is a text key, not the text itself.
 */
const fixedShortcutCategories: [category: FixedShortcut['category'], headingKey: string][] = [
  ['recording', 'shortcuts_recording_heading'],
  ['editor', 'shortcuts_editor_heading'],
  ['chat', 'shortcuts_chat_heading'],
  ['notepad', 'shortcuts_notepad_heading'],
];

/**
 * Chat keys are shown in every case, the notepad has its own gate, and recording and editor both
 * depend on the recorder. With `recorder` false and `notepad` true, the chat and notepad lists
 * remain.
 */
const isShown = (category: FixedShortcut['category'], { recorder, notepad }: ShortcutGates) =>
  ({ chat: true, notepad, recording: recorder, editor: recorder })[category];

function FixedKeys({ category, heading }: { category: FixedShortcut['category']; heading: string }) {
  // The list key joins the place and the label, so one label used in two places still gives two
  // different keys.
  return (
    <PreferenceSection title={heading}>
      <p className={styles.muted}>{translator.__('shortcuts_reference_hint')}</p>
      <ul className={styles.shortcuts}>
        {fixedShortcuts
          .filter((shortcut) => shortcut.category === category)
          .map(({ where, labelKey, accelerator }) => (
            <li key={`${where} ${labelKey}`}>
              <span>{translator.__(labelKey)}</span>
              <kbd className={styles.key}>{formatAcceleratorLabel(accelerator)}</kbd>
            </li>
          ))}
      </ul>
    </PreferenceSection>
  );
}

export function GlobalShortcutsSection(props: GlobalShortcutsSectionProps) {
  // Without gates from the tenant, all of them count as open.
  const { shortcuts, registration, tenantGates = ALL_SHORTCUT_GATES_OPEN } = props;
  const { validate, onChange, onReset, onResetAll, onListening } = props;
  // A shortcut must be marked as `registered` and have an open gate. If none is left, the whole
  // global section is omitted, including the button that resets all, while the fixed lists don't
  // depend on this.
  const offered = shortcutDefinitions.filter(({ id, registered }) => registered && isShortcutGateOpen(id, tenantGates));
  // Only the result 'conflict' shows a message; another result, or none, shows nothing. A shortcut
  // without a binding reaches the field as an empty string. The reset buttons all have the same
  // visible text, so `aria-label` adds the shortcut's name for screen readers.
  return (
    <>
      {offered.length > 0 && (
        <PreferenceSection title="shortcuts_global_heading">
          <p className={styles.muted}>{translator.__('shortcuts_global_hint')}</p>
          <ul className={styles.shortcuts}>
            {offered.map(({ id, labelKey }) => (
              <li key={id}>
                <span>
                  {translator.__(labelKey)}
                  {registration[id] === 'conflict' && (
                    <small className={styles.conflict}>{translator.__('shortcut_error_in_use_by_app')}</small>
                  )}
                </span>
                <span className={styles.keys}>
                  <ShortcutRecorderField
                    value={shortcuts[id] ?? ''}
                    label={translator.__(labelKey)}
                    validate={(accelerator) => validate(id, accelerator)}
                    onChange={(accelerator) => onChange(id, accelerator)}
                    onListening={onListening}
                  />
                  <button
                    type="button"
                    className={controls.link}
                    aria-label={`${translator.__('shortcut_reset')}: ${translator.__(labelKey)}`}
                    onClick={() => onReset(id)}
                  >
                    {translator.__('shortcut_reset')}
                  </button>
                </span>
              </li>
            ))}
          </ul>
          <Button size="xs" variant="default" onClick={onResetAll}>
            {translator.__('shortcut_reset_all')}
          </Button>
        </PreferenceSection>
      )}
      {fixedShortcutCategories.map(
        ([category, heading]) =>
          isShown(category, tenantGates) && <FixedKeys key={category} category={category} heading={heading} />,
      )}
    </>
  );
}
