/*
 * Renders a text field for the user's own rewrite instructions, example buttons that fill it, and
 * buttons to cancel or apply. The text lives in the parent: each keystroke or example goes out
 * through `onChange` and comes back as `value`. The section decides which hint, placeholder and
 * examples appear, and a busy status disables all the controls.
 */
import { Alert, Button, Textarea } from '@mantine/core';
import { WandSparkles } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { SectionName } from '../records/sectionRecords';
import type { SectionEditState } from '../state/editingState';
import { isSectionBusy } from './SectionActionsBar';
import styles from './sections.module.css';

/**
 * The field and the error message share this number, so they can't disagree. `maxLength` limits
 * only what the user enters. An example set through `onChange` isn't cut.
 */
const MOST_CHARS = 2000;
/**
 * Each number is the end of a translation key: `locked` and 2 give
 * `ai_notepad_custom_revision_example_locked_2`. A new number therefore needs a new translation.
 */
const examples = { free: [1, 2, 3], locked: [1, 2] };

/**
 * Finds the code anywhere in the error, so it may be part of a longer message. For any other
 * error, the user sees a general text instead of the error itself.
 */
const customRevisionErrorText = (error: string): string =>
  error.includes('instructions_too_long')
    ? translateFormat('ai_notepad_custom_revision_too_long', { max: String(MOST_CHARS) })
    : translator.__('ai_notepad_custom_revision_failed');

interface CustomRevisionPanelProps {
  section: SectionName;
  label?: string | null;
  /**
   * Goes straight after the section name in the field's `id`, so that panels for different blocks
   * of one section don't share an `id`.
   */
  idSuffix?: string;
  value: string;
  status: SectionEditState['status'];
  error: string | null;
  onChange: (text: string) => void;
  onApply: () => void;
  onCancel: () => void;
}

/** Lets the user type instructions for the AI to rewrite a section. */
export function CustomRevisionPanel(props: CustomRevisionPanelProps) {
  const { section, label, idSuffix = '', value, status, error, onChange, onApply, onCancel } = props;
  const isBusy = isSectionBusy(status);
  // The AI can restructure a summary. In other sections, it only changes the wording, because their items can be linked
  // to tasks.
  const kind = section === 'summary' ? 'free' : 'locked';
  const text = (name: string) => translator.__(`ai_notepad_custom_revision_${name}`);
  useReturnFocus();
  return (
    <div className={styles.panel}>
      {status === 'failed' && error !== null && <Alert color="red">{customRevisionErrorText(error)}</Alert>}
      <Textarea
        id={`custom-revision-${section}${idSuffix}`}
        label={
          <span className={styles.actions}>
            <Icon icon={WandSparkles} size={16} />
            {label ?? text('label')}
          </span>
        }
        description={text(`hint_${kind}`)}
        placeholder={text(`placeholder_${kind}`)}
        rows={3}
        maxLength={MOST_CHARS}
        value={value}
        disabled={isBusy}
        // Only an empty field takes the focus. When the panel reopens with text, the user may be typing elsewhere.
        autoFocus={!value}
        onChange={({ target }) => onChange(target.value)}
      />
      <div className={styles.examples}>
        {examples[kind].map((number) => {
          // The example replaces whatever the field holds, and nothing is sent until the user
          // applies it.
          const example = text(`example_${kind}_${number}`);
          return (
            <Button
              key={number}
              size="compact-xs"
              variant="default"
              disabled={isBusy}
              onClick={() => onChange(example)}
            >
              {example}
            </Button>
          );
        })}
      </div>
      <div className={styles.foot}>
        <Button size="xs" variant="default" disabled={isBusy} onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button
          size="xs"
          disabled={isBusy || !value.trim()}
          leftSection={isBusy && <Spinner size={14} />}
          onClick={onApply}
        >
          {text(isBusy ? 'applying' : 'apply')}
        </Button>
      </div>
    </div>
  );
}
