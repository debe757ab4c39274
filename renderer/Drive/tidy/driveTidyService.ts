/*
 * Answers each tidy call with a promise rejected with a DriveApiError, sending no request and
 * reading no argument. One helper makes a new error for each call, and its `Promise<never>` fits
 * every declared answer type, so callers are still checked against the real shapes.
 */
import type { Token } from '../../server/chatService/serviceAnswers';
import { DriveApiError, type DriveOk } from '../service/driveRequest';
import type { TidyAccessRow, TidyApplyGroup, TidyProposal, TidyReceipt } from './tidySchemas';

/* Not built yet: refuses. */
const refuse = (): Promise<never> => Promise.reject(new DriveApiError('Not built yet.'));

/**
 * The failure arrives as a rejection, not as a throw at the call: a caller that neither awaits nor
 * catches it leaves an unhandled rejection.
 */
export const driveTidyService = {
  start: (_token: Token, _driveId: string, _parentId: string | null): Promise<TidyProposal> => refuse(),
  proposal: (_token: Token, _proposalId: string): Promise<TidyProposal> => refuse(),
  cancel: (_token: Token, _proposalId: string): Promise<DriveOk> => refuse(),
  accessPreview: (
    _token: Token,
    _driveId: string,
    _itemIds: string[],
    _destinationParentId: string | null,
  ): Promise<TidyAccessRow[]> => refuse(),
  apply: (_token: Token, _proposalId: string, _requestId: string, _groups: TidyApplyGroup[]): Promise<TidyReceipt> =>
    refuse(),
  receipt: (_token: Token, _receiptId: string): Promise<TidyReceipt> => refuse(),
  latest: (_token: Token, _driveId: string): Promise<TidyReceipt | null> => refuse(),
  undo: (_token: Token, _receiptId: string): Promise<TidyReceipt> => refuse(),
  forget: (_token: Token, _receiptId: string): Promise<DriveOk> => refuse(),
};
