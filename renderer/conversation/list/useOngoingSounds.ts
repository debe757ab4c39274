import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { OngoingSounds } from '../../media/OngoingSounds';

/** What somebody listens to goes on while they read elsewhere in the chat, and ends when they leave it. */
export function useOngoingSounds(): OngoingSounds {
  const { getState } = useStore<RootState>();
  const [sounds] = useState(() => new OngoingSounds((messageId) => getState().messages.byId.has(messageId)));
  useEffect(() => () => sounds.end(), [sounds]);
  return sounds;
}
