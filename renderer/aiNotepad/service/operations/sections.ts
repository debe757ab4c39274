/*
 * Saves sections and outlines of a note, has the AI rewrite a section, and lists and restores
 * earlier versions. Saving and restoring use `validateAnswer`, so callers may receive a response
 * that doesn't fit the type. A rewrite has two steps: the request returns either the finished
 * result or a revision ID, and that ID can then be used to ask for the status.
 */
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import type { NotepadOutline } from '../../records/artifactRecords';
import { parseOutline } from '../../records/parseOutline';
import {
  outlineSaveResponse,
  type ReviseOutcome,
  type RevisionAction,
  type RevisionAppliedResponse,
  type RevisionStatusRead,
  revisionAcceptedResponse,
  revisionAppliedResponse,
  SectionRevisionStatus,
  SectionSaveResult,
  sectionVersionsResponse,
} from '../../records/sectionRecords';
import { operation, read, type Token, write } from '../notepadRequest';
import { toNotepadApiError } from '../toNotepadApiError';
import { fittingResponse, validateAnswer } from '../validateAnswer';

export const updateMeetingSection = operation(
  'updateMeetingSection',
  async (token: Token, id: Id, section: string, content: unknown) => {
    // `content` is typed as unknown and is sent as it is, so the caller must supply the form that
    // suits the section.
    const response = await write(token, 'PATCH', aiNotepadV1.section(id), { body: { section, content } });
    return validateAnswer(SectionSaveResult, response, 'updateMeetingSection');
  },
);

/** Saves an outline, and returns it as the server has stored it. Null when the response contains no outline. */
export const updateMeetingOutline = operation(
  'updateMeetingOutline',
  async (token: Token, id: Id, blocks: readonly object[]): Promise<NotepadOutline | null> => {
    const response = await write(token, 'PATCH', aiNotepadV1.outline(id), { body: { blocks } });
    return parseOutline(fittingResponse(outlineSaveResponse, response, 'updateMeetingOutline')?.outline);
  },
);

/** Asks the AI to rewrite a section. The new text is in the response, or follows in a push event. */
export const reviseMeetingSection = operation(
  'reviseMeetingSection',
  async (
    token: Token,
    id: Id,
    section: string,
    action: RevisionAction,
    instructions?: string | null,
    blockId?: Id | null,
  ): Promise<ReviseOutcome | undefined> => {
    // Empty instructions are left undefined. The block ID is compared with null and '' instead of
    // being tested for truth, so an ID of 0 would be kept.
    const body = {
      section,
      revision_action: action,
      instructions: instructions || undefined,
      block_id: blockId == null || blockId === '' ? undefined : blockId,
    };
    const response = await write(token, 'POST', aiNotepadV1.sectionRevise(id), { body });
    // With an empty response, it is unknown whether the rewrite was accepted or applied, so
    // neither kind is claimed.
    if (response == null) return undefined;
    // Tried first and without logging, because a response with a finished rewrite normally fails
    // here. Only `fittingResponse` below logs, when neither form fits.
    const accepted = revisionAcceptedResponse.safeParse(response);
    if (accepted.success) {
      // Falls back to the block that was asked for. With `revision_id` 17, no `block_id` and a
      // requested block 5, the outcome has revisionId '17' and blockId '5'.
      const block = accepted.data.block_id || body.block_id;
      return {
        kind: 'accepted',
        revisionId: String(accepted.data.revision_id),
        blockId: block == null ? null : String(block),
      };
    }
    const applied = fittingResponse(revisionAppliedResponse, response, 'reviseMeetingSection');
    return applied && { kind: 'applied', response: applied as RevisionAppliedResponse };
  },
);

const HTTP_NOT_FOUND = 404;

/** Returns the status of a rewrite by the AI. The kind is "unsupported" on older servers, which don't have this URL. */
export async function getSectionRevision(token: Token, id: Id, revisionId: Id): Promise<RevisionStatusRead> {
  const name = 'getSectionRevision';
  let response: unknown;
  try {
    response = await read(token, `${aiNotepadV1.sectionRevision(id)}?revision_id=${encodeURIComponent(revisionId)}`);
  } catch (failure) {
    // This function isn't wrapped in `operation`, so it converts the failure itself. The
    // conversion must come first, because the status is read from the converted error.
    const error = toNotepadApiError(failure, name);
    if (error.status === HTTP_NOT_FOUND) return { kind: 'unsupported' };
    throw error;
  }
  const revision = fittingResponse(SectionRevisionStatus, response, name);
  // A response in an unknown form is treated like a missing URL, so callers have only two kinds to
  // handle.
  return revision ? { kind: 'status', revision } : { kind: 'unsupported' };
}

export const getSectionVersions = operation('getSectionVersions', async (token: Token, id: Id, section: string) => {
  // Encoding keeps characters such as `&` or `#` in a section name from ending the parameter
  // early.
  const path = `${aiNotepadV1.sectionVersions(id)}?section=${encodeURIComponent(section)}`;
  return validateAnswer(sectionVersionsResponse, await read(token, path), 'getSectionVersions');
});

export const restoreSectionVersion = operation('restoreSectionVersion', async (token: Token, id: Id, versionId: Id) => {
  const response = await write(token, 'POST', aiNotepadV1.sectionRestore(id), { body: { version_id: versionId } });
  return validateAnswer(SectionSaveResult, response, 'restoreSectionVersion');
});
