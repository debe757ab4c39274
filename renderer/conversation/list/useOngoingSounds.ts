import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { OngoingSounds } from '../../media/OngoingSounds';

/** Keeps audio playing while the user scrolls to other messages, and stops it when the chat is closed. */
export function useOngoingSounds(): OngoingSounds {
  const { getState } = useStore<RootState>();
  const [sounds] = useState(() => new OngoingSounds((messageId) => getState().messages.byId.has(messageId)));
  useEffect(() => () => sounds.end(), [sounds]);
  return sounds;
}
