/*
 * Offers the calls for finding, trashing and restoring duplicates, each of which rejects with a
 * `DriveApiError` and ignores its arguments. The signatures already fix what callers can rely on,
 * such as the token as the first argument.
 */
import type { Token } from '../../server/chatService/serviceAnswers';
import { DriveApiError, type DriveOk } from '../service/driveRequest';
import type { DuplicateLookup, DuplicateReceipt, DuplicateScan, DuplicateTrashItem } from './duplicatesSchemas';

/* Not built yet: refuses. */
const refuse = (): Promise<never> => Promise.reject(new DriveApiError('Not built yet.'));

/**
 * `Promise<never>` fits each of the declared results. `refuse` runs inside each method, so a
 * rejected promise exists only after a call, when the caller can handle it.
 */
export const driveDuplicatesService = {
  start: (_token: Token, _driveId: string, _parentId: string | null): Promise<DuplicateScan> => refuse(),
  scan: (_token: Token, _scanId: string): Promise<DuplicateScan> => refuse(),
  cancel: (_token: Token, _scanId: string): Promise<DriveOk> => refuse(),
  dismiss: (_token: Token, _scanId: string, _groupKey: string): Promise<DriveOk> => refuse(),
  trash: (
    _token: Token,
    _scanId: string,
    _requestId: string,
    _items: DuplicateTrashItem[],
  ): Promise<DuplicateReceipt> => refuse(),
  receipt: (_token: Token, _receiptId: string): Promise<DuplicateReceipt> => refuse(),
  // The type allows null here, unlike for `receipt`, so callers must handle an answer without a
  // receipt.
  latest: (_token: Token, _driveId: string): Promise<DuplicateReceipt | null> => refuse(),
  undo: (_token: Token, _receiptId: string): Promise<DuplicateReceipt> => refuse(),
  forget: (_token: Token, _receiptId: string): Promise<DriveOk> => refuse(),
  lookup: (_token: Token, _driveId: string, _itemId: string): Promise<DuplicateLookup> => refuse(),
};
