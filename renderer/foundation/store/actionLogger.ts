import type { Middleware } from '@reduxjs/toolkit';
import { log } from '../log/log';

/** This action isn't logged, because it is dispatched whenever the user pauses typing in the composer. */
const UNLOGGED = 'SET_MESSAGE_BODY';

export const actionLogger: Middleware = () => (next) => (action) => {
  const { type } = action as { type?: string };
  if (type !== UNLOGGED) log.debug('[ACTION]', type);
  return next(action);
};
