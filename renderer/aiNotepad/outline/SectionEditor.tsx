/*
 * Puts the outline editor into a small form for one section, with an alert above it and the cancel
 * and save buttons below. The text isn't kept here: changes leave through `onChange`, and `onSave`
 * carries no text, so the owner must already hold the latest draft. While the section is being
 * saved or rewritten, typing and both buttons are blocked.
 */
import { Alert, Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { SectionEditState } from '../state/editingState';
import { OutlineEditor, type OutlineEditorProps } from './OutlineEditor';
import { isSectionBusy } from './SectionActionsBar';
import styles from './sections.module.css';

interface SectionEditorProps extends Pick<OutlineEditorProps, 'seedKey' | 'rich' | 'onChange' | 'autoFocus'> {
  /**
   * Loaded when `seedKey` changes. New lines under the same key don't replace what the user sees.
   */
  initialLines: OutlineEditorProps['lines'];
  status: SectionEditState['status'];
  /**
   * Any value except null shows the same translated alert. The value itself isn't displayed.
   */
  error: string | null;
  label: string;
  onSave: () => void;
  onCancel: () => void;
}

export function SectionEditor(props: SectionEditorProps) {
  const { initialLines, seedKey, rich, autoFocus, status, error, label, onChange, onSave, onCancel } = props;
  const isBusy = isSectionBusy(status);
  return (
    <div className={styles.editor}>
      {error !== null && <Alert color="red">{translator.__('ai_notepad_section_save_failed')}</Alert>}
      <OutlineEditor
        className={styles.field}
        lines={initialLines}
        seedKey={seedKey}
        rich={rich}
        autoFocus={autoFocus}
        canEdit={!isBusy}
        ariaLabel={label}
        onChange={onChange}
      />
      <div className={styles.foot}>
        <span className={styles.hint}>{translator.__('ai_notepad_section_editor_hint')}</span>
        <Button size="xs" variant="default" disabled={isBusy} onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button size="xs" loading={status === 'saving'} disabled={isBusy} onClick={onSave}>
          {translator.__('ai_notepad_save')}
        </Button>
      </div>
    </div>
  );
}
