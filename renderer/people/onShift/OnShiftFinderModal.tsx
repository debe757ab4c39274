/*
 * Renders a form that takes a location and an optional role, looks up who is on shift there and
 * lists the answer below the fields. The chosen location and role are local state and are lost
 * when the dialog unmounts, while the location options and the lookup live in the store under
 * `onShift.finder`. The submit button and Enter in the location field both end in `lookUp`.
 */
import { Alert, NativeSelect } from '@mantine/core';
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { ChannelDialog, ChannelForm } from '../../channels/dialogs/ChannelDialog';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { IdName } from '../../server/chatAdapters/records';
import { OnShiftLocationPicker } from './OnShiftLocationPicker';
import { OnShiftResults } from './OnShiftResults';
import { closeOnShiftFinder, lookupOnShiftAsync } from './onShiftFinder';

/** Dialog to find out who is working in a role at a location, and to message them. Mounted only while it is open. */
export function OnShiftFinderModal() {
  const dispatch = useDispatch<AppDispatch>();
  const { options, lookup } = useSelector(({ onShift }: RootState) => onShift.finder);
  const [location, setLocation] = useState<IdName | null>(null);
  // An empty string stands for anyone, matching the first entry of the role list.
  const [role, setRole] = useState('');
  const isLooking = lookup.status === 'loading';
  // An empty list after a typed search only means that nothing matched, so the notice needs a
  // blank query.
  const hasNoLocations = options.status === 'ready' && options.query === '' && options.locations.length === 0;
  // A failed search for typed text is left out, because `OnShiftLocationPicker` shows that error
  // itself. If both have failed, the lookup's error wins.
  const failed = [lookup, options.query === '' ? options : null].find((each) => each?.status === 'failed');
  // Repeats the conditions of `canSubmit`, because Enter in the location field calls this
  // directly.
  const lookUp = () => location && !isLooking && void dispatch(lookupOnShiftAsync({ location, role }));
  const close = () => dispatch(closeOnShiftFinder());
  return (
    <ChannelDialog title={translator.__('chat_message_whos_on_shift')} testId="on-shift-finder" onClose={close}>
      <ChannelForm
        error={failed ? (failed.error ?? translator.__('chat_on_shift_load_failed')) : null}
        submitLabel={translator.__(isLooking ? 'chat_on_shift_looking' : 'chat_on_shift_show')}
        canSubmit={location !== null && !isLooking}
        onSubmit={lookUp}
        onClose={close}
      >
        <p>{translator.__('chat_on_shift_intro')}</p>
        {hasNoLocations && <Alert p="sm">{translator.__('chat_on_shift_no_locations')}</Alert>}
        <OnShiftLocationPicker location={location} onChange={setLocation} onEnter={lookUp} />
        <NativeSelect
          label={translator.__('chat_on_shift_role')}
          description={translator.__('chat_on_shift_role_help')}
          inputWrapperOrder={['label', 'input', 'description']}
          value={role}
          data={[{ value: '', label: translator.__('chat_on_shift_anyone') }, ...options.roleOptions]}
          onChange={({ currentTarget }) => setRole(currentTarget.value)}
        />
        {isLooking && <ListPlaceholder state="loading" />}
        {lookup.found && <OnShiftResults found={lookup.found} />}
      </ChannelForm>
    </ChannelDialog>
  );
}
