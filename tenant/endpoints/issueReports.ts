/*
 * Accepts problem reports and the files that go with them. A client uploads a file first and
 * receives a signed address and a storage key, which it can then list in the report. A report with
 * the same content as an earlier one gets the earlier case id instead of a new one.
 */
import { z } from 'zod';
import { perCompany } from '../company/perCompany';
import type { StoredFile } from '../company/records';
import { signedAddress } from '../files/signedAddress';
import { nonBlank, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { openRoute } from '../http/route';

/**
 * Has the fields of the upload reply except for success, which a client must drop because unknown
 * fields are refused.
 */
const attachmentRules = z.strictObject({
  url: z.url(),
  storage_key: text.optional(),
  filename: text,
  content_type: text,
  size: z.number(),
});

const errorList = z.array(z.looseObject({}));

/**
 * Unknown fields fail the report, except within category_data and the error entries. A report
 * without files leaves attachments out, as an empty list is refused.
 */
const reportRules = z.strictObject({
  title: nonBlank,
  description: text,
  category: z.enum(['bug', 'question', 'feature_request']),
  priority: text,
  issue_url: text,
  category_data: z.looseObject({ platform: z.literal('desktop') }),
  technical_context: z.strictObject({
    userAgent: text,
    appVersion: text,
    osVersion: text,
    consoleErrors: errorList,
    jsErrors: errorList,
    networkErrors: errorList,
    unhandledPromiseRejections: errorList,
  }),
  reporter_name: nonBlank.optional(),
  reporter_email: nonBlank.optional(),
  reporter_role: nonBlank.optional(),
  attachments: z.array(attachmentRules).min(1).optional(),
});

/**
 * Maps a report's content to its case id, separately for each company.
 */
const reports = perCompany(() => new Map<string, string>());

/** Endpoints for problem reports, which users can send without signing in. */
export const issueReports = [
  openRoute(
    'POST /api/issue_reports/upload_file',
    { body: z.strictObject({ file: z.instanceof(File) }) },
    async (call) => {
      const { company, body } = call;
      // Read completely before the record is made, because bytes() has to return them without
      // waiting. The record can therefore start as ready, with no separate step to complete it.
      const bytes = Buffer.from(await body.file.arrayBuffer());
      // A File has an empty type if the sender gave none.
      const type = body.file.type || 'application/octet-stream';
      const file: StoredFile = {
        id: company.nextId(),
        name: body.file.name,
        type,
        kind: 'file',
        state: 'ready',
        bytes: () => bytes,
      };
      company.files.set(file.id, file);
      return {
        success: true,
        url: signedAddress(company, file),
        storage_key: `reports/${file.id}`,
        filename: file.name,
        content_type: type,
        size: bytes.length,
      };
    },
  ),

  openRoute('POST /api/issue_reports', { body: reportRules }, ({ company, body }) => {
    // JSON keeps the fields apart: 'ab' with 'c' and 'a' with 'bc' would be the same if simply
    // joined. Category, priority and attachments don't count, so a report that differs only in
    // those is a duplicate.
    const content = JSON.stringify([body.title, body.description, body.reporter_email]);
    const known = reports(company).get(content);
    if (known) return { issue_id: known, duplicate_submission: true };
    const issueId = `CASE-${company.nextId()}`;
    reports(company).set(content, issueId);
    // A new case is answered with 201, a duplicate with a plain reply and its flag.
    return new Reply(201, { issue_id: issueId });
  }),
];
