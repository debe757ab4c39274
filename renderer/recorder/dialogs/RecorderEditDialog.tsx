/*
 * Shows the form for a recording's title, description, call to action and download permission. The
 * outer component owns the dialog and decides whether it may close, while `EditFields` holds the
 * typed values and reports whether they differ from the initial ones. Nothing is saved here: a
 * valid form goes to `onSave`, and the parent sets `saving` until the request ends.
 */
import { Button, Fieldset, Switch, Textarea, TextInput } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useLast } from '../../foundation/controls/useLast';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translator } from '../../foundation/text/translator';
import styles from './dialogs.module.css';
import { type EditForm, isValidLink } from './recordingEdit';

interface RecorderEditDialogProps {
  isOpen: boolean;
  /**
   * Null while no recording is being edited.
   */
  initial: EditForm | null;
  canToggleDownload: boolean;
  /**
   * If this is false, the switch is shown as off and can't be used. The value in the form stays as
   * it was, so the recording's own setting isn't changed by that.
   */
  downloadsEnabledByTenant: boolean;
  saving: boolean;
  onSave: (form: EditForm) => void;
  onClose: () => void;
}

interface EditFieldsProps extends Omit<RecorderEditDialogProps, 'isOpen' | 'initial'> {
  initial: EditForm;
  /**
   * Tells the dialog whether closing it would lose changes.
   */
  onChanged: (isChanged: boolean) => void;
}

/** Returns the errors in the call to action: a label without a link, a link without a label, or an incomplete link. */
function ctaFaultsOf({ ctaLabel, ctaUrl }: EditForm): Array<'needs_both' | 'url_invalid'> {
  // Spaces alone count as empty. The label "Go" without a link gives `needs_both`, the link
  // "example" without a label gives both errors, and two empty fields give none, because the call
  // to action is optional.
  const [hasLabel, hasLink] = [ctaLabel.trim() !== '', ctaUrl.trim() !== ''];
  return [
    ...(hasLabel === hasLink ? [] : ['needs_both' as const]),
    ...(hasLink && !isValidLink(ctaUrl) ? ['url_invalid' as const] : []),
  ];
}

function EditFields({
  initial,
  canToggleDownload,
  downloadsEnabledByTenant,
  saving,
  onSave,
  onClose,
  onChanged,
}: EditFieldsProps) {
  // `initial` is read only when the component is mounted. Other values therefore need a new `key`.
  const [form, setForm] = useState(initial);
  // Compares the contents, so undoing a change by hand makes the form unchanged again. This works
  // because `change` keeps the order of the keys.
  const isChanged = JSON.stringify(form) !== JSON.stringify(initial);
  useEffect(() => onChanged(isChanged), [isChanged, onChanged]);
  const title = useRef<HTMLInputElement>(null);
  // Most titles are only a date, so the user can type a better one at once.
  useEffect(() => title.current?.select(), []);
  // Builds on the latest state, so that two changes before the next render don't overwrite each
  // other.
  const change = (part: Partial<EditForm>) => setForm((held) => ({ ...held, ...part }));
  const faults = ctaFaultsOf(form);
  // A title of spaces alone can't be saved.
  const canSave = form.title.trim() !== '' && faults.length === 0 && !saving;
  return (
    <form
      className={dialogStyles.form}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a page.
        event.preventDefault();
        if (canSave) onSave(form);
      }}
    >
      <TextInput
        ref={title}
        data-autofocus
        label={translator.__('recorder_title')}
        maxLength={150}
        dir="auto"
        value={form.title}
        onChange={({ currentTarget }) => change({ title: currentTarget.value })}
      />
      <Textarea
        label={translator.__('recorder_description')}
        autosize
        minRows={3}
        maxRows={8}
        maxLength={5000}
        dir="auto"
        value={form.description}
        onChange={({ currentTarget }) => change({ description: currentTarget.value })}
      />
      <Fieldset
        legend={translator.__('recorder_cta_heading')}
        variant="unstyled"
        classNames={{ root: styles.group, legend: styles.legend }}
      >
        <p className={styles.hint}>{translator.__('recorder_cta_hint')}</p>
        <div className={styles.pair}>
          <TextInput
            label={translator.__('recorder_cta_label')}
            maxLength={60}
            dir="auto"
            value={form.ctaLabel}
            onChange={({ currentTarget }) => change({ ctaLabel: currentTarget.value })}
          />
          <TextInput
            label={translator.__('recorder_cta_url')}
            placeholder="https://"
            inputMode="url"
            error={faults.includes('url_invalid')}
            value={form.ctaUrl}
            onChange={({ currentTarget }) => change({ ctaUrl: currentTarget.value })}
          />
        </div>
        {faults.map((fault) => (
          <p key={fault} role="status" className={styles.fault}>
            {translator.__(`recorder_cta_${fault}`)}
          </p>
        ))}
      </Fieldset>
      <Switch
        label={translator.__('recorder_allow_download')}
        description={!downloadsEnabledByTenant && translator.__('recorder_downloads_off_by_admin')}
        disabled={!canToggleDownload || !downloadsEnabledByTenant}
        checked={form.allowDownload && downloadsEnabledByTenant}
        onChange={({ currentTarget }) => change({ allowDownload: currentTarget.checked })}
      />
      <div className={dialogStyles.buttons}>
        <Button variant="default" disabled={saving} onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button type="submit" disabled={!canSave && !saving} loading={saving}>
          {translator.__('save_word')}
        </Button>
      </div>
    </form>
  );
}

export function RecorderEditDialog({ isOpen, initial, ...props }: RecorderEditDialogProps) {
  // `initial` becomes null when the dialog closes, so the fields are drawn from the last values.
  // These also serve as the `key`: different values mount new fields, whose first effect resets
  // `isChanged`.
  const shown = useLast(initial);
  // Changes lead to a question before closing, except during a save. Then closing is ignored
  // altogether, so that the text is still there if the save fails.
  const [isChanged, setChanged] = useState(false);
  return (
    <FormDialog
      hasMuch={isChanged && !props.saving}
      opened={isOpen}
      size="lg"
      title={translator.__('recorder_edit_details')}
      onClose={() => !props.saving && props.onClose()}
    >
      {shown && <EditFields key={JSON.stringify(shown)} initial={shown} onChanged={setChanged} {...props} />}
    </FormDialog>
  );
}
