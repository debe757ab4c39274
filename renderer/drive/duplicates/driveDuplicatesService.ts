/*
 * Sends the requests of the duplicates tool and returns their checked answers. Starting a scan
 * yields the scan ID that reading, cancelling, dismissing and trashing need, and trashing yields a
 * receipt whose ID is needed to follow, undo or forget the move. The exported service pairs these
 * functions with built-in test data, and a switch chooses between the two.
 */
import { z } from 'zod';
import { AppNav } from '../../foundation/session/AppNav';
import type { Token } from '../../server/chatService/serviceAnswers';
import { driveV1 } from '../../server/endpoints/driveV1';
import { driveChange, driveOkSchema, driveRequest, withQuery } from '../service/driveRequest';
import { withFixture } from '../service/fixtureReceipts';
import { duplicatesFixture } from './duplicatesFixture';
import {
  type DuplicateTrashItem,
  duplicateLookupSchema,
  duplicateReceiptSchema,
  duplicateScanSchema,
} from './duplicatesSchemas';

/**
 * The server wraps its records in an object with one key. The functions below unwrap it, so
 * callers get the bare scan or receipt.
 */
const scanResponse = z.object({ scan: duplicateScanSchema });
const receiptResponse = z.object({ receipt: duplicateReceiptSchema });
/**
 * The value may be null, but the key must be present, or the answer fails the schema.
 */
const latestResponse = z.object({ receipt: duplicateReceiptSchema.nullable() });

const server = {
  start: async (token: Token, drive_id: string, parent_id: string | null) =>
    (await driveRequest(token, driveV1.duplicateScans, scanResponse, 'post', { drive_id, parent_id })).scan,
  scan: async (token: Token, scanId: string) =>
    (await driveRequest(token, driveV1.duplicateScan(scanId), scanResponse)).scan,
  // Uses the same address as reading the scan. Only the method differs.
  cancel: (token: Token, scanId: string) => driveRequest(token, driveV1.duplicateScan(scanId), driveOkSchema, 'delete'),
  dismiss: (token: Token, scanId: string, group_key: string) =>
    driveRequest(token, driveV1.duplicateDismissals(scanId), driveOkSchema, 'post', { group_key }),
  /**
   * Moves the chosen files to the trash. A retry with the same `request_id` returns the result of the first request.
   */
  trash: async (token: Token, scanId: string, request_id: string, items: DuplicateTrashItem[]) =>
    (await driveChange(token, driveV1.duplicateTrash(scanId), receiptResponse, 'post', { request_id, items })).receipt,
  receipt: async (token: Token, receiptId: string) =>
    (await driveRequest(token, driveV1.duplicateReceipt(receiptId), receiptResponse)).receipt,
  /** Returns the result of the last move to the trash that can be undone, or null. */
  latest: async (token: Token, drive_id: string) =>
    (await driveRequest(token, withQuery(driveV1.duplicateLatestReceipt, { drive_id }), latestResponse)).receipt,
  // The returned receipt can still have the status "undoing", in which case the caller has to ask
  // for the receipt again until it is finished.
  undo: async (token: Token, receiptId: string) =>
    (await driveRequest(token, driveV1.duplicateUndo(receiptId), receiptResponse, 'post')).receipt,
  forget: (token: Token, receiptId: string) =>
    driveRequest(token, driveV1.duplicateReceipt(receiptId), driveOkSchema, 'delete'),
  /** Finds files in the drive that are identical to an uploaded file. */
  lookup: (token: Token, drive_id: string, item_id: string) =>
    driveRequest(token, driveV1.duplicateLookup, duplicateLookupSchema, 'post', { drive_id, item_id }),
};

/**
 * Derived from the object, so a function added above becomes part of the type without a second
 * edit.
 */
type DuplicatesService = typeof server;

/**
 * The switch is passed as a function and not as a value, so it can change while the app is
 * running.
 */
export const driveDuplicatesService = withFixture<DuplicatesService>(
  () => new AppNav().driveDuplicatesFixture,
  server,
  duplicatesFixture,
);
