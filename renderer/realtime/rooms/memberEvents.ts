import type { AppThunk } from '../../foundation/store/store';
import type { Payload } from '../../server/chatAdapters/valueRules';

type MemberHandler = (payload: Payload) => AppThunk;

export const memberRemoved: MemberHandler = () => () => {};
export const memberRoleChanged: MemberHandler = () => () => {};
