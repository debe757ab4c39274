/*
 * Covers the life of a tidy-up: a proposal for a folder, its confirmed groups, the resulting
 * receipt and the undo. Proposals and receipts are held per company and looked up again on each
 * call with the caller at hand, so nobody acts on another person's proposal. The handlers check
 * the request and the access, and leave the moving of files to applyTidy and undoTidy.
 */
import { z } from 'zod';
import { checkDriveRole, findFolder, findItem } from '../drive/driveAccess';
import { driveId, driveRoute, folderId } from '../drive/driveRoute';
import { findReceipt, latestReceipt } from '../drive/receipts';
import { accessRows, applyTidy, tidyReceiptPayload, tidyReceipts, undoTidy } from '../drive/tidy/applyTidy';
import { type Proposal, proposalPayload, proposalsOf, startProposal } from '../drive/tidy/proposals';
import { id, nonBlank } from '../http/fields';
import { refuse } from '../http/refuse';
import type { SignedInCall } from '../http/route';

/**
 * An unknown id and a proposal of someone else give the same 404, so the reply doesn't reveal
 * which ids exist.
 */
function findProposal({ company, me, params }: SignedInCall): Proposal {
  const proposal = proposalsOf(company).get(Number(params.proposal));
  return proposal?.owner === me ? proposal : refuse(404, 'not_found', 'This proposal is no longer kept.');
}

const receiptOf = ({ company, me, params }: SignedInCall) => findReceipt(tidyReceipts(company), params.receipt, me);

/**
 * A group goes either to a folder that is still to be made, given by name and parent, or to one
 * that exists, given by id. confirm_access is true or absent; sending false fails validation.
 */
const groupRules = z.strictObject({
  destination: z.discriminatedUnion('kind', [
    z.strictObject({ kind: z.literal('new'), name: nonBlank.max(255), parent_id: folderId }),
    z.strictObject({ kind: z.literal('existing'), id }),
  ]),
  items: z.array(z.strictObject({ id, confirm_access: z.literal(true).optional() })),
});

/** Suggests where to sort the files of a folder, and moves the files that the user confirms. */
export const driveTidy = [
  driveRoute(
    'POST /tidy/proposals',
    { body: z.strictObject({ drive_id: driveId, parent_id: folderId }) },
    ({ company, me, body }) => {
      const folder = findFolder(company, body.drive_id, body.parent_id, me);
      // Finding the folder is not enough: the caller needs the editor role on it before a proposal
      // is started.
      checkDriveRole(folder, me, 'editor');
      return { proposal: proposalPayload(company, startProposal(company, me, folder)) };
    },
  ),
  driveRoute('GET /tidy/proposals/:proposal', {}, (call) => ({
    proposal: proposalPayload(call.company, findProposal(call)),
  })),
  driveRoute('DELETE /tidy/proposals/:proposal', {}, (call) => {
    const proposal = findProposal(call);
    // The status is set as well as the entry removed, because code that still holds this object
    // can learn of the cancellation only from the object.
    proposal.status = 'cancelled';
    proposalsOf(call.company).delete(proposal.id);
    return {};
  }),
  driveRoute(
    'POST /tidy/access_preview',
    { body: z.strictObject({ drive_id: driveId, item_ids: z.array(id), destination_parent_id: folderId }) },
    ({ company, me, body }) => {
      const folder = findFolder(company, body.drive_id, body.destination_parent_id, me);
      // Each item is looked up on behalf of the caller, just like the destination folder.
      const items = body.item_ids.map((itemId) => findItem(company, itemId, me));
      return { access: accessRows(company, items, folder) };
    },
  ),
  driveRoute(
    'POST /tidy/proposals/:proposal/apply',
    { body: z.strictObject({ request_id: nonBlank, groups: z.array(groupRules) }) },
    (call) => {
      // findProposal runs while the arguments are evaluated, so a proposal of someone else is
      // refused before anything is applied.
      const receipt = applyTidy(call.company, findProposal(call), call.body.request_id, call.body.groups);
      return { receipt: tidyReceiptPayload(receipt) };
    },
  ),
  driveRoute('GET /tidy/receipts/latest', { query: { drive_id: driveId } }, ({ company, me, query }) => ({
    receipt: tidyReceiptPayload(latestReceipt(company, tidyReceipts(company), query.drive_id, me)),
  })),
  driveRoute('GET /tidy/receipts/:receipt', {}, (call) => ({ receipt: tidyReceiptPayload(receiptOf(call)) })),
  driveRoute('POST /tidy/receipts/:receipt/undo', {}, (call) => {
    undoTidy(call.company, receiptOf(call));
    // Looked up a second time so that the reply describes the receipt as it is stored after the
    // undo.
    return { receipt: tidyReceiptPayload(receiptOf(call)) };
  }),
  driveRoute('DELETE /tidy/receipts/:receipt', {}, (call) => {
    // The lookup checks the caller first. Once the receipt has left this map, the undo route can't
    // find it either.
    tidyReceipts(call.company).delete(receiptOf(call).id);
    return {};
  }),
];
