import { z } from 'zod';
import { AppNav } from '../../foundation/session/AppNav';
import type { Token } from '../../server/chatService/serviceAnswers';
import { driveV1 } from '../../server/endpoints/driveV1';
import { type DriveOk, driveChange, driveOkSchema, driveRequest, withQuery } from '../service/driveRequest';
import { withFixture } from '../service/fixtureReceipts';
import { tidyFixture } from './tidyFixture';
import {
  type TidyAccessRow,
  type TidyApplyGroup,
  type TidyProposal,
  type TidyReceipt,
  tidyAccessRowSchema,
  tidyProposalSchema,
  tidyReceiptSchema,
} from './tidySchemas';

const proposalResponse = z.object({ proposal: tidyProposalSchema });
const accessResponse = z.object({ access: z.array(tidyAccessRowSchema) });
const receiptResponse = z.object({ receipt: tidyReceiptSchema });
const latestResponse = z.object({ receipt: tidyReceiptSchema.nullable() });

const server = {
  async start(token: Token, driveId: string, parentId: string | null): Promise<TidyProposal> {
    const body = { drive_id: driveId, parent_id: parentId };
    return (await driveRequest(token, driveV1.tidyProposals, proposalResponse, 'post', body)).proposal;
  },
  async proposal(token: Token, proposalId: string): Promise<TidyProposal> {
    return (await driveRequest(token, driveV1.tidyProposal(proposalId), proposalResponse)).proposal;
  },
  cancel(token: Token, proposalId: string): Promise<DriveOk> {
    return driveRequest(token, driveV1.tidyProposal(proposalId), driveOkSchema, 'delete');
  },
  /** Returns how many people would gain or lose access if the files were moved to another folder. */
  async accessPreview(
    token: Token,
    driveId: string,
    itemIds: string[],
    destinationParentId: string,
  ): Promise<TidyAccessRow[]> {
    const body = { drive_id: driveId, item_ids: itemIds, destination_parent_id: destinationParentId };
    return (await driveRequest(token, driveV1.tidyAccessPreview, accessResponse, 'post', body)).access;
  },
  /** Moves the files into the chosen folders. A retry with the same `requestId` doesn't move them twice. */
  async apply(token: Token, proposalId: string, requestId: string, groups: TidyApplyGroup[]): Promise<TidyReceipt> {
    const body = { request_id: requestId, groups };
    return (await driveChange(token, driveV1.tidyApply(proposalId), receiptResponse, 'post', body)).receipt;
  },
  async receipt(token: Token, receiptId: string): Promise<TidyReceipt> {
    return (await driveRequest(token, driveV1.tidyReceipt(receiptId), receiptResponse)).receipt;
  },
  /** Returns the result of the last tidy-up that can be undone, or null. */
  async latest(token: Token, driveId: string): Promise<TidyReceipt | null> {
    const path = withQuery(driveV1.tidyLatestReceipt, { drive_id: driveId });
    return (await driveRequest(token, path, latestResponse)).receipt;
  },
  async undo(token: Token, receiptId: string): Promise<TidyReceipt> {
    return (await driveRequest(token, driveV1.tidyUndo(receiptId), receiptResponse, 'post')).receipt;
  },
  forget(token: Token, receiptId: string): Promise<DriveOk> {
    return driveRequest(token, driveV1.tidyReceipt(receiptId), driveOkSchema, 'delete');
  },
};

export type TidyService = typeof server;

/**
 * The requests of the tidy-up tool. The server proposes folders for the files of a folder, moves them there, and can
 * undo that.
 */
export const driveTidyService = withFixture(() => new AppNav().driveTidyFixture, server, tidyFixture);
