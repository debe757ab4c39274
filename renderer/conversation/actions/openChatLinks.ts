/*
 * Both thunks ignore the target or address they are given and resolve to false without dispatching
 * anything.
 */
import type { AppThunk } from '../../foundation/store/store';
import type { ChatLinkTarget } from '../../links/inAppLinks';

export const openChatTargetAsync =
  (_target: ChatLinkTarget): AppThunk<Promise<boolean>> =>
  async () =>
    false;

export const openAppLinkAsync =
  (_url: string): AppThunk<Promise<boolean>> =>
  async () =>
    false;
