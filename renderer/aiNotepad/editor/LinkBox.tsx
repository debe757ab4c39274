/*
 * Shows the link of a note in a small box: the address with its buttons or, while `link.isEdited`
 * is set, a form to change it. Only the typed draft is kept here. Saving, removing, closing and
 * the switch to the form are left to the parent's callbacks, while opening the address is
 * dispatched to the store.
 */
import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { openAddress } from '../../conversation/links/useOpenUrl';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import styles from './NoteEditor.module.css';
import type { EditedLink } from './noteLink';

interface LinkBoxProps {
  link: EditedLink;
  canEdit: boolean;
  style: { left: number; top: number; maxWidth: number };
  onEdit: () => void;
  onSave: (address: string) => void;
  onRemove: () => void;
  onClose: () => void;
}

function LinkForm({ link, onSave, onClose }: Pick<LinkBoxProps, 'link' | 'onSave' | 'onClose'>) {
  // Takes the address only when the form mounts. A later change of `link` doesn't overwrite what
  // the user is typing.
  const [address, setAddress] = useState(link.address);
  const field = useRef<HTMLInputElement>(null);
  // Runs once, so that typing replaces the whole old address at first but later renders don't
  // select the text again.
  useEffect(() => field.current?.select(), []);
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        onSave(address);
      }}
    >
      <label>
        {translator.__('ai_notepad_link_enter')}
        <input
          ref={field}
          value={address}
          placeholder="https://"
          onChange={({ target }) => setAddress(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Escape') return;
            event.preventDefault();
            // Keeps Escape from also reaching key handlers of the elements around the form.
            event.stopPropagation();
            onClose();
          }}
        />
      </label>
      <button type="submit">{translator.__('ai_notepad_save')}</button>
    </form>
  );
}

/**
 * Defined outside the component so that the ref stays the same function between renders. React
 * would call a new function after every render and scroll each time. It also passes null when the
 * box is removed.
 */
const bringIntoView = (box: HTMLElement | null) => box?.scrollIntoView?.({ block: 'nearest' });

export function LinkBox({ link, canEdit, style, onEdit, onSave, onRemove, onClose }: LinkBoxProps) {
  const dispatch = useDispatch<AppDispatch>();
  // Scrolls to the box only if the user has opened it, and not when the text cursor merely enters a link.
  const isAskedFor = link.isEdited || !canEdit;
  return (
    <div ref={isAskedFor ? bringIntoView : null} className={styles.linkBox} style={style} data-testid="note-link-box">
      {link.isEdited ? (
        <LinkForm link={link} onSave={onSave} onClose={onClose} />
      ) : (
        <>
          {translator.__('ai_notepad_link_visit')}
          <button
            type="button"
            className={styles.address}
            title={link.address}
            onClick={() => dispatch(openAddress(link.address))}
          >
            {link.address}
          </button>
          {canEdit && (
            <>
              <button type="button" onClick={onEdit}>
                {translator.__('ai_notepad_link_edit')}
              </button>
              <button type="button" onClick={onRemove}>
                {translator.__('ai_notepad_link_remove')}
              </button>
            </>
          )}
        </>
      )}
    </div>
  );
}
