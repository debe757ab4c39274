/*
 * Offers up to three ways to hand over a list of people: text in a box, a file, or another room's
 * members. A chosen file isn't sent by itself. Its text goes to the parent through `onText` and
 * appears in the box, where the user can edit it before the read button sends it. Copying a room
 * skips the box and calls `read` at once with the room's ID. The parent owns the text, the
 * `reading` state and the request's error, while the panel keeps its own refusals and the file
 * name.
 */
import { Alert, Button, Divider, Textarea } from '@mantine/core';
import { FileUp } from 'lucide-react';
import { type ChangeEvent, useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { CopyPeople } from './CopyPeople';
import { ImportFooter } from './ImportFooter';
import { checkImportText } from './importSelection';
import styles from './MemberImport.module.css';
import { MEMBER_IMPORT_FILES, readMemberImportFile } from './readMemberImportFile';
import type { MemberImportReading } from './useMemberImport';

interface MemberImportPanelProps extends Pick<MemberImportReading, 'sources' | 'reading' | 'error' | 'read'> {
  hasPaste: boolean;
  hasCopy: boolean;
  isModal: boolean;
  copyLabelHidden: boolean;
  text: string;
  onText: (text: string) => void;
  /** True when the panel takes the keyboard focus as soon as it is shown. */
  isFocused: boolean;
  onBack: () => void;
}

/** Reads a list of people from a typed or pasted text, from a file, or from another room. */
export function MemberImportPanel(props: MemberImportPanelProps) {
  const { hasPaste, hasCopy, isModal, text, sources, reading, read, onText, isFocused, onBack } = props;
  // Holds refusals found before anything is sent: a blank or too large text, or a file that can't
  // be read. Kept apart from `props.error`, which the parent supplies.
  const [ownError, setOwnError] = useState<string | null>(null);
  const [fileName, setFileName] = useState('');
  const box = useRef<HTMLTextAreaElement>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const file = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list of rooms is disabled, and can't get the focus, until the rooms are loaded
  useEffect(() => {
    // With a paste box, the last dependency is constantly false, so rooms that finish loading
    // later don't pull the focus away from the text. Without one, the effect runs again when
    // `sources` changes and can then focus the list of rooms.
    if (isFocused) (hasPaste ? box : chooser).current?.focus();
  }, [isFocused, hasPaste, !hasPaste && sources]);

  const readText = () => {
    // The check measures the text as typed, but the trimmed text is sent. A null result also
    // clears an earlier refusal.
    const refusal = checkImportText(text);
    setOwnError(refusal);
    if (refusal) box.current?.focus();
    else void read({ content: text.trim() });
  };
  const takeFile = async ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    // `files` can be null, or empty when the user cancels the file dialog. Nothing changes then:
    // the text, the file name and any error stay.
    const [chosen] = currentTarget.files ?? [];
    if (!chosen) return;
    setOwnError(null);
    const taken = await readMemberImportFile(chosen);
    // Empties the file input. Otherwise, nothing would happen when the user chooses the same file again.
    if (file.current) file.current.value = '';
    // After a failed read, the box keeps its text but no file name is shown, since the text
    // doesn't come from the refused file.
    setFileName(taken.error === undefined ? chosen.name : '');
    if (taken.error === undefined) onText(taken.text);
    else setOwnError(taken.error);
  };
  // A local refusal hides the parent's error. Each new attempt first resets `ownError`, so an
  // error from the request can show again.
  const error = ownError ?? props.error;
  return (
    <div className={styles.panel}>
      {error && (
        <Alert color="red" p="sm" role="alert" data-testid="import-error">
          <span dir="auto">{error}</span>
        </Alert>
      )}
      {hasCopy && (
        <CopyPeople
          sources={sources}
          reading={reading}
          chooserRef={chooser}
          labelHidden={props.copyLabelHidden}
          onCopy={(fromRoomId) => {
            setOwnError(null);
            void read({ fromRoomId });
          }}
        />
      )}
      {hasCopy && hasPaste && <Divider />}
      {hasPaste && (
        <>
          <Textarea
            ref={box}
            label={translator.__('chat_import_title')}
            description={translator.__('chat_import_intro')}
            placeholder={translator.__('chat_import_placeholder')}
            rows={7}
            dir="auto"
            disabled={reading !== null}
            data-testid="import-text"
            value={text}
            onChange={({ currentTarget }) => {
              // Edited text is no longer the content of the file, so its name is removed.
              setFileName('');
              onText(currentTarget.value);
            }}
          />
          <div>
            <div className={styles.file}>
              <Button
                size="compact-sm"
                variant="default"
                leftSection={<Icon icon={FileUp} size={16} />}
                disabled={reading !== null}
                onClick={() => file.current?.click()}
              >
                {translator.__('chat_import_choose_file')}
              </Button>
              <span title={fileName}>{fileName}</span>
              <input
                ref={file}
                type="file"
                accept={MEMBER_IMPORT_FILES}
                hidden
                data-testid="import-file"
                onChange={(event) => void takeFile(event)}
              />
            </div>
            <p className={styles.help}>{translator.__('chat_import_file_hint')}</p>
          </div>
        </>
      )}
      <ImportFooter isModal={isModal} onBack={onBack}>
        {hasPaste && (
          <Button
            disabled={reading !== null}
            leftSection={reading === 'list' && <Spinner size={14} />}
            data-testid="import-read"
            onClick={readText}
          >
            {translator.__(reading === 'list' ? 'chat_import_reading' : 'chat_import_read')}
          </Button>
        )}
      </ImportFooter>
    </div>
  );
}
