import { session } from './session';
import type { CustomScheme, ProtocolHandler } from './session/ProtocolHandlers';

/** The default session's. Asked for late: that session settles its folders when it is made. */
export const protocol = {
  registerSchemesAsPrivileged(_schemes: CustomScheme[]): void {},
  handle: (scheme: string, handler: ProtocolHandler): void => session.defaultSession.protocol.handle(scheme, handler),
  unhandle: (scheme: string): void => session.defaultSession.protocol.unhandle(scheme),
  isProtocolHandled: (scheme: string): boolean => session.defaultSession.protocol.isProtocolHandled(scheme),
};
