/*
 * Finds customer accounts, links one to a meeting or unlinks it, and logs a meeting as an
 * activity. The functions are built by `operation`, so fixture mode can replace the request and
 * failures arrive as `AiNotepadApiError`. The changes go through `writeUntilKnown`, so each must
 * tolerate being sent again after a lost response.
 */
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { ActivityLogResult, type LinkableAccount, linkableAccountsResponse } from '../../records/accountRecords';
import {
  idempotencyHeaders,
  operation,
  queryText,
  type Repeatable,
  read,
  type Token,
  writeUntilKnown,
} from '../notepadRequest';
import { parseMeetingAnswer, validateAnswer } from '../validateAnswer';

/**
 * Returns customer accounts to which a meeting can be linked. The server responds with an error if the company doesn't
 * use customer accounts.
 */
export const listLinkableAccounts = operation(
  'listLinkableAccounts',
  async (token: Token, query?: string): Promise<LinkableAccount[] | undefined> => {
    const response = await read(token, aiNotepadV1.linkableAccounts + queryText({ q: query?.trim() }));
    return validateAnswer(linkableAccountsResponse, response, 'listLinkableAccounts')?.accounts;
  },
);

export const linkMeetingAccount = operation('linkMeetingAccount', async (token: Token, id: Id, accountId: Id) => {
  const body = { crm_account_id: accountId };
  return parseMeetingAnswer(
    await writeUntilKnown(token, 'POST', aiNotepadV1.meetingAccount(id), { body }),
    'linkMeetingAccount',
  );
});

/**
 * Uses the same URL as `linkMeetingAccount`, so a link and an unlink in quick succession reach the
 * server in the order of the calls.
 */
export const unlinkMeetingAccount = operation('unlinkMeetingAccount', async (token: Token, id: Id) =>
  parseMeetingAnswer(await writeUntilKnown(token, 'DELETE', aiNotepadV1.meetingAccount(id)), 'unlinkMeetingAccount'),
);

export const logMeetingActivity = operation(
  'logMeetingActivity',
  async (token: Token, id: Id, accountId: Id | null, { idempotencyKey }: Repeatable = {}) => {
    const body = accountId == null ? {} : { crm_account_id: accountId };
    // Built once before sending, so repeats by `writeUntilKnown` carry the same key and the
    // activity is logged once. A caller that retries must pass its own key.
    const headers = idempotencyHeaders(idempotencyKey);
    const response = await writeUntilKnown(token, 'POST', aiNotepadV1.meetingActivity(id), { body, headers });
    return validateAnswer(ActivityLogResult, response, 'logMeetingActivity');
  },
);
