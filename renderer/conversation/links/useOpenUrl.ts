import { useCallback } from 'react';
import { useDispatch } from 'react-redux';
import { selectDomain, selectSessionId } from '../../auth/authSelectors';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import { openAppLinkAsync } from '../../links/openAppLinkAsync';
import { openLink } from '../../links/openLink';
import type { OpenUrl } from '../body/linkify';

export const openAddress =
  (address: string): AppThunk =>
  (dispatch, getState) => {
    const routeChatLink = (link: string) => dispatch(openAppLinkAsync(link));
    void openLink(address, { domain: selectDomain(getState()), sessionId: selectSessionId(getState()), routeChatLink });
  };

/** Opens links of the tenant that stand in messages: inside the window where they lead to something of it. */
export function useOpenUrl(): OpenUrl {
  const dispatch = useDispatch<AppDispatch>();
  return useCallback<OpenUrl>(
    (address, event) => {
      event.preventDefault();
      dispatch(openAddress(address));
    },
    [dispatch],
  );
}
