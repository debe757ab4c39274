/*
 * Lets the user pick a template, or the automatic choice, with which a note is rewritten. The
 * outer component controls the dialog and how it can be closed, and the form inside holds the
 * selection until the user confirms it. Templates, their loading status and the busy flag come
 * from the parent, which also runs the rewrite.
 */
import { Alert, Badge, Button, Radio } from '@mantine/core';
import { useState } from 'react';
import { chooseByDescription } from '../../foundation/controls/chooseByDescription';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { NoteTemplate } from '../records/settingsRecords';
import type { ReshapeTemplate } from '../service/operations/captures';
import type { NoteTemplatesState } from '../state/settingsState';
import styles from './ReshapeDialog.module.css';

interface ReshapeDialogProps {
  isOpen: boolean;
  templates: readonly NoteTemplate[];
  /**
   * Decides what the form shows: a loading line, a message that there are no templates, or the
   * choices. Confirming is possible only with `ready` and at least one template.
   */
  status: NoteTemplatesState['status'];
  /**
   * Null stands for the automatic choice, which then gets the badge for the current one.
   */
  currentTemplateId: number | null;
  /**
   * True while the rewrite is being requested. It locks the choices, both buttons and the ways to
   * close the dialog.
   */
  busy: boolean;
  /** Says that the user's changes would be lost. */
  warning?: string | null;
  /**
   * Gets the numeric id of a template, or the string `auto`.
   */
  onConfirm: (template: ReshapeTemplate) => void;
  onCancel: () => void;
}

interface ShapeChoiceProps {
  value: string;
  label: string;
  /**
   * An empty string leaves the description out, for example for a template without section titles.
   */
  description: string;
  isCurrent: boolean;
  disabled: boolean;
}

/**
 * The badge marks the template that the note has now, not the selected one, so it stays in place
 * when the user picks another. `dir="auto"` lets a template name follow its own writing direction.
 */
const ShapeChoice = ({ value, label, description, isCurrent, disabled }: ShapeChoiceProps) => (
  <Radio
    value={value}
    disabled={disabled}
    description={description || undefined}
    wrapperProps={{ onClick: chooseByDescription }}
    label={
      <span className={styles.label}>
        <span dir="auto">{label}</span>
        {isCurrent && (
          <Badge size="sm" variant="light">
            {translator.__('ai_notepad_reshape_current')}
          </Badge>
        )}
      </span>
    }
  />
);

/** A separate component, so that the selected template is reset each time the dialog opens. */
function ReshapeForm(props: ReshapeDialogProps) {
  const { templates, status, currentTemplateId, busy, warning, onConfirm, onCancel } = props;
  // Radio values are strings, so ids are converted here and back on confirming: template 7 becomes
  // `"7"` and is sent as 7, while null becomes `"auto"` and is sent as it is.
  const [choice, setChoice] = useState(String(currentTemplateId ?? 'auto'));
  const isUsable = status === 'ready' && templates.length > 0;
  // An empty list counts as "none" only once the status is `ready`. While the templates are
  // loading, the list may be empty just because they haven't arrived yet.
  const hasNone = status === 'unavailable' || (status === 'ready' && !templates.length);
  const title = translator.__('ai_notepad_reshape_title');
  return (
    <>
      <div className={dialog.body}>
        <p>{translator.__('ai_notepad_reshape_intro')}</p>
        {warning && (
          <Alert color="yellow" role="alert" mb="md">
            {warning}
          </Alert>
        )}
        {status === 'loading' && (
          <p className={styles.loading} role="status">
            <Spinner size={16} />
            {translator.__('ai_notepad_reshape_loading')}
          </p>
        )}
        {hasNone && <p className={dialog.muted}>{translator.__('ai_notepad_reshape_none')}</p>}
        {isUsable && (
          <Radio.Group value={choice} onChange={setChoice} aria-label={title}>
            <div className={styles.choices}>
              <ShapeChoice
                value="auto"
                label={translator.__('ai_notepad_reshape_auto')}
                description={translator.__('ai_notepad_reshape_auto_hint')}
                isCurrent={currentTemplateId === null}
                disabled={busy}
              />
              {templates.map(({ id, name, sections }) => (
                <ShapeChoice
                  key={id}
                  value={String(id)}
                  label={name}
                  description={(sections ?? [])
                    .map((section) => section.title)
                    .filter(Boolean)
                    .join(' · ')}
                  isCurrent={id === currentTemplateId}
                  disabled={busy}
                />
              ))}
            </div>
          </Radio.Group>
        )}
      </div>
      <div className={dialog.buttons}>
        <Button variant="default" disabled={busy} onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button
          loading={busy}
          disabled={!isUsable}
          onClick={onSingleClick(() => onConfirm(choice === 'auto' ? choice : Number(choice)))}
        >
          {translator.__('ai_notepad_reshape_confirm')}
        </Button>
      </div>
    </>
  );
}

/** Dialog for letting the AI rewrite a note with a template. */
export function ReshapeDialog(props: ReshapeDialogProps) {
  const { isOpen, busy, currentTemplateId, onCancel } = props;
  // While busy, Escape, clicks outside and the close button are all blocked, in line with the
  // form's disabled cancel button. The key creates a new form when the current template changes,
  // so the selection can't keep the value from the earlier template.
  return (
    <Dialog
      opened={isOpen}
      onClose={onCancel}
      title={translator.__('ai_notepad_reshape_title')}
      closeOnEscape={!busy}
      closeOnClickOutside={!busy}
      closeButtonProps={{ disabled: busy }}
    >
      <ReshapeForm key={String(currentTemplateId)} {...props} />
    </Dialog>
  );
}
