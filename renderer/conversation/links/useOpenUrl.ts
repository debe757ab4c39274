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

/**
 * Returns a function that opens links from messages. Links to the company's pages open in the app if it supports them.
 */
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
