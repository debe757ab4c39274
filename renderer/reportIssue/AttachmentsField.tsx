/*
 * Lets the user attach files to a report and remove them again. The component holds no files
 * itself: the parent passes the attachments and the notices, and gets chosen files and removals
 * through the callbacks. A visible button opens a hidden file input, whose selection is copied,
 * reset and then handed on.
 */
import { Button } from '@mantine/core';
import { Paperclip, X } from 'lucide-react';
import { useRef } from 'react';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import { translateFormat } from '../foundation/text/translateFormat';
import { translator } from '../foundation/text/translator';
import { MEGABYTE } from '../foundation/utils/fileSizes';
import styles from './HelpSupportForm.module.css';
import type { Attachment } from './reportDraft';

/**
 * Only a filter for the file dialog. Browsers let the user get around it, so onAdd can receive
 * files of other types.
 */
const OFFERED_TYPES = 'image/*,video/*,.pdf,.doc,.docx,.xlsx,.pptx,.txt,.csv';

/**
 * Sizes below a megabyte are rounded to whole kilobytes, but never to less than 1. For example,
 * 1536 bytes give 1.5 and show as 2 KB, while 300 bytes would round to 0 and show as 1 KB.
 */
const attachmentSizeText = (bytes: number): string =>
  bytes >= MEGABYTE ? `${(bytes / MEGABYTE).toFixed(1)} MB` : `${Math.max(Math.round(bytes / 1024), 1)} KB`;

interface AttachmentsFieldProps {
  attachments: Attachment[];
  /**
   * Texts that are already translated. They are shown in a status region that is rendered even
   * without notices, so that screen readers can announce one that is added later.
   */
  notices: string[];
  /**
   * Gets only the newly chosen files, not the whole list, and is not called for an empty
   * selection.
   */
  onAdd: (files: File[]) => void;
  onRemove: (id: string) => void;
}

export function AttachmentsField({ attachments, notices, onAdd, onRemove }: AttachmentsFieldProps) {
  // The input is hidden, so the button opens the file dialog by clicking it through this ref.
  const picker = useRef<HTMLInputElement>(null);
  // Needed to move the focus here when an attachment is removed.
  const addButton = useRef<HTMLButtonElement>(null);
  const label = translator.__('report_issue_attachments_label');
  return (
    <section className={styles.attachments} aria-label={label}>
      <div className={styles.attachmentsHead}>
        <strong>{label}</strong>
        <Button
          ref={addButton}
          variant="default"
          size="xs"
          leftSection={<Icon icon={Paperclip} size={14} />}
          onClick={() => picker.current?.click()}
        >
          {translator.__('report_issue_add_files')}
        </Button>
        <input
          ref={picker}
          type="file"
          hidden
          multiple
          accept={OFFERED_TYPES}
          onChange={({ currentTarget }) => {
            // The copy must be made before the value is reset, because resetting the input also
            // empties its file list.
            const files = [...(currentTarget.files ?? [])];
            // Without this, choosing the same file again would cause no change event.
            currentTarget.value = '';
            // The selection can be empty, for example if the user clears it in the dialog.
            if (files.length > 0) onAdd(files);
          }}
        />
      </div>
      {attachments.length > 0 && (
        <ul className={styles.files}>
          {attachments.map(({ id, file }) => (
            <li key={id}>
              <span className={styles.fileName} title={file.name}>
                {file.name}
              </span>
              <small>{attachmentSizeText(file.size)}</small>
              <button
                type="button"
                className={controls.iconButton}
                aria-label={translateFormat('report_issue_remove_attachment', { name: file.name })}
                onClick={() => {
                  // This button disappears together with the file, so the button that adds files gets the keyboard
                  // focus.
                  addButton.current?.focus();
                  // Uses the ID, since two attachments can have the same file name.
                  onRemove(id);
                }}
              >
                <Icon icon={X} size={16} />
              </button>
            </li>
          ))}
        </ul>
      )}
      <p className={styles.note}>{translator.__('report_issue_attachments_help')}</p>
      <div role="status">
        {notices.map((notice, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two files with the same name cause equal texts
          <p key={place} className={styles.notice}>
            {notice}
          </p>
        ))}
      </div>
    </section>
  );
}
