/*
 * Turns a group into a private channel after the user has entered a name. The container takes the
 * pending conversion from the store and renders nothing without one. The dialog keeps the name in
 * local state and passes it to the thunk on submit, while `submitting` and `error` return through
 * the store and lock the form or show the failure.
 */
import { TextInput } from '@mantine/core';
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { closeConvertToChannel, convertGroupToChannelAsync } from '../changeChannel';
import { selectChannelConvert, selectGroupMemberLimit } from '../channelsSelectors';
import type { GroupConversion } from '../channelsSlice';
import { CHANNEL_NAME_LENGTH } from '../create/createChannelForm';
import { ChannelDialog, ChannelForm } from './ChannelDialog';
import styles from './ChannelDialog.module.css';

/**
 * Translation keys, looked up on each render. They also serve as React keys, so none may occur
 * twice.
 */
const points = ['chat_convert_point_everyone_stays', 'chat_convert_point_moves', 'chat_convert_point_admin'];

function ConvertToChannelModal({ convert }: { convert: GroupConversion }) {
  const dispatch = useDispatch<AppDispatch>();
  const limit = useSelector(selectGroupMemberLimit);
  // Spaces alone don't enable the submit button, but trimming is used only for that check: " Pay "
  // is passed to the thunk with its spaces.
  const [name, setName] = useState('');
  const { reason, submitting, error } = convert;
  const state = { submitting, onClose: () => dispatch(closeConvertToChannel()) };
  // The paragraph above the field shows the `reason` of the conversion. Only when that is null or
  // undefined does it fall back to the text that contains the member limit.
  return (
    <ChannelDialog {...state} title={translator.__('chat_make_private_channel_title')} testId="convert-to-channel">
      <ChannelForm
        {...state}
        error={error}
        submitLabel={translator.__('chat_make_private_channel_submit')}
        canSubmit={name.trim() !== ''}
        onSubmit={() => void dispatch(convertGroupToChannelAsync(name))}
      >
        <p dir="auto">{reason ?? fillTemplate('chat_group_has_no_name', { limit })}</p>
        <TextInput
          label={translator.__('chat_channel_name')}
          description={translator.__('chat_channel_name_help_short')}
          inputWrapperOrder={['label', 'input', 'description', 'error']}
          leftSection="#"
          data-autofocus
          autoComplete="off"
          dir="auto"
          maxLength={CHANNEL_NAME_LENGTH}
          value={name}
          onChange={({ currentTarget }) => setName(currentTarget.value)}
        />
        <ul className={styles.points}>
          {points.map((point) => (
            <li key={point}>{translator.__(point)}</li>
          ))}
        </ul>
      </ChannelForm>
    </ChannelDialog>
  );
}

/** Asks for the name under which a group becomes a private channel. */
export function ConvertToChannelContainer() {
  const convert = useSelector(selectChannelConvert);
  // With the room's id as key, a name typed for one group doesn't carry over to the dialog of
  // another.
  return convert && <ConvertToChannelModal key={convert.roomId} convert={convert} />;
}
