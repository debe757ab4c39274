/*
 * Shows a card for each working copy in `model.state.copies`, with buttons to upload, save or
 * discard it. The cards change no copies themselves: they call the model, and the list follows
 * when the model brings new state. The view's one piece of local state is the id of the copy whose
 * discard question is open. It reaches the cards as a flag, so at most one card asks at a time.
 */
import { Alert, Button } from '@mantine/core';
import { useState } from 'react';
import type { WorkingCopy } from '../../../common/driveHostRecords';
import { Spinner } from '../../foundation/controls/Spinner';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import type { DrivePanelModel } from './drivePanelModel';
import styles from './WorkingCopiesView.module.css';

interface CopyCardProps {
  model: DrivePanelModel;
  copy: WorkingCopy;
  /** True while the user is asked whether to discard the working copy. */
  isDiscarding: boolean;
  onDiscard: (isAsked: boolean) => void;
}

function CopyCard({ model, copy, isDiscarding, onDiscard }: CopyCardProps) {
  const { id, name, changed, status, error } = copy;
  const { state, online, editEnabled, actionAccess } = model;
  const isConflict = status === 'conflict';
  // Being busy blocks the upload and the final "discard" button. Saving a copy and opening or
  // cancelling the question stay possible.
  const isBusy = state.busy || status === 'uploading';
  // A conflict only needs the panel to be idle, because its button shows details. Otherwise all
  // four conditions must hold: a changed copy without the write right gives false, but the same
  // copy in conflict gives true.
  const canUpload = !isBusy && (isConflict || (changed && online && editEnabled && actionAccess.write));
  // The dialog call carries no id. The selection tells which copy is meant, so it is set first.
  const openDialog = () => {
    model.selection([id]);
    model.dialog('uploadVersion');
  };
  return (
    <li className={styles.card}>
      <div className={styles.file}>
        <DriveIcon name="file-pen" />
        <div>
          <strong title={name} dir="auto">
            {name}
          </strong>
          <small>{driveText(changed ? 'copy_changed' : 'copy_unchanged')}</small>
        </div>
      </div>
      {error && (
        <Alert color="yellow" role="alert">
          {error}
        </Alert>
      )}
      {isDiscarding ? (
        <div className={styles.question} role="alertdialog" aria-label={driveText('discard')}>
          <p>{driveText('discard_question')}</p>
          <Button size="xs" variant="default" autoFocus onClick={() => onDiscard(false)}>
            {driveText('cancel')}
          </Button>
          <Button
            size="xs"
            color="red"
            disabled={isBusy}
            onClick={() => {
              // Not awaited: the question closes at once, whatever the outcome of the discard.
              void model.discardCopy(id);
              onDiscard(false);
            }}
          >
            {driveText('discard')}
          </Button>
        </div>
      ) : (
        <div className={styles.actions}>
          <Button size="xs" variant={canUpload ? 'filled' : 'default'} disabled={!canUpload} onClick={openDialog}>
            {driveText(isConflict ? 'details' : 'upload_new_version')}
          </Button>
          <Button size="xs" variant="default" onClick={() => void model.saveCopy(id)}>
            {driveText('save_copy')}
          </Button>
          <Button size="xs" variant="subtle" color="red" onClick={() => onDiscard(true)}>
            {driveText('discard')}
          </Button>
        </div>
      )}
    </li>
  );
}

/** Lists the files that are being edited in other apps on this computer. */
export function WorkingCopiesView({ model }: { model: DrivePanelModel }) {
  const { copies, busy } = model.state;
  // Asking about another copy replaces the id, which closes the first question. If the copy leaves
  // the list, the id matches no card.
  const [discardingId, setDiscardingId] = useState<string | null>(null);
  return (
    <section className={styles.view} aria-label={driveText('copies')}>
      <p className={styles.explained}>{driveText('copies_explained')}</p>
      {copies.length === 0 && (
        <p className={styles.empty} role="status">
          {busy ? <Spinner size={16} /> : <DriveIcon name="file-pen" size={32} strokeWidth={1.5} />}
          {driveText(busy ? 'loading' : 'no_copies')}
        </p>
      )}
      <ul className={styles.cards}>
        {copies.map((copy) => (
          <CopyCard
            key={copy.id}
            model={model}
            copy={copy}
            isDiscarding={copy.id === discardingId}
            onDiscard={(isAsked) => setDiscardingId(isAsked ? copy.id : null)}
          />
        ))}
      </ul>
    </section>
  );
}
