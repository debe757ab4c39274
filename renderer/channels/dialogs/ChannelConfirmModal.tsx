/*
 * Asks the user to confirm a change to a channel before it is requested. The container reads the
 * pending confirmation from the store and shows nothing while there is none. The kind of change
 * picks the texts and the danger style, and a deletion can also require typing the channel's name.
 * Closing and confirming are dispatched to the store, and its `submitting` and `error` values come
 * back into the open dialog.
 */
import { TextInput } from '@mantine/core';
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { closeChannelConfirm, confirmChannelActionAsync } from '../changeChannel';
import { channelConfirmKinds } from '../channelConfirmKinds';
import { selectChannelConfirm } from '../channelsSelectors';
import type { ChannelConfirm } from '../channelsSlice';
import { ChannelDialog, ChannelForm } from './ChannelDialog';

/**
 * Makes capitals and outer spaces irrelevant on both sides of the comparison, so " #Sales" matches
 * a channel named "sales".
 */
const plain = (text: string) => text.trim().toLowerCase();

/** True when the user has typed the channel's name, with or without the "#". */
const isNameTyped = (typed: string, name: string) => plain(typed.trim().replace(/^#/, '')) === plain(name);

function ChannelConfirmModal({ confirm }: { confirm: ChannelConfirm }) {
  const dispatch = useDispatch<AppDispatch>();
  const [typed, setTyped] = useState('');
  const { kind, name, submitting, error } = confirm;
  const { title, body, danger = false } = channelConfirmKinds[kind];
  // A channel with a blank name has nothing to type, so even its deletion then needs only the
  // button.
  const mustType = kind === 'delete' && name.trim() !== '';
  const typeLabel = translator.__('chat_type_channel_name_to_confirm');
  // Spread into both the frame and the form, so that the close button and the fields are locked
  // together while the request runs.
  const state = { isDangerous: danger, submitting, onClose: () => dispatch(closeChannelConfirm()) };
  return (
    <ChannelDialog {...state} title={translator.__(title)} testId="channel-confirm">
      <ChannelForm
        {...state}
        error={error}
        submitLabel={translator.__(title)}
        focused={mustType ? undefined : danger ? 'cancel' : 'submit'}
        canSubmit={!mustType || isNameTyped(typed, name)}
        onSubmit={() => void dispatch(confirmChannelActionAsync())}
      >
        <p>{fillTemplate(body, { name })}</p>
        {mustType && (
          <TextInput
            label={typeLabel}
            placeholder={typeLabel}
            data-autofocus
            autoComplete="off"
            dir="auto"
            value={typed}
            onChange={({ currentTarget }) => setTyped(currentTarget.value)}
          />
        )}
      </ChannelForm>
    </ChannelDialog>
  );
}

export function ChannelConfirmContainer() {
  const confirm = useSelector(selectChannelConfirm);
  // The key remounts the dialog when the kind changes, which empties the typed name.
  return confirm && <ChannelConfirmModal key={confirm.kind} confirm={confirm} />;
}
