/*
 * Shares a drive item with colleagues through grants, with outsiders through external links, and
 * with chat rooms. The item routes name a role and read or change the item's own grants and links.
 * The open routes under /s/ start from nothing but the link's token, which is looked up anew on
 * each request. A visitor gets a page with one download address per file, and following such an
 * address checks it, adds to the link's download count and redirects to the bytes.
 */
import { z } from 'zod';
import { memberRoom } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { driveRoles } from '../drive/DriveSeed';
import { withParentFolders } from '../drive/driveAccess';
import { addressOf } from '../drive/driveBytes';
import { filesBelow, pathOf } from '../drive/driveItems';
import { nextDriveId } from '../drive/driveOf';
import { pageOfDrive } from '../drive/drivePayloads';
import type { DriveItem, ExternalLink, Grant } from '../drive/driveRecords';
import { driveRoute, itemRoute, pages } from '../drive/driveRoute';
import { downloadAddress, findLink, linkPayload, makeExternalLink, markOf } from '../drive/externalLinks';
import { openVersion } from '../drive/scan';
import { reachOf, sendToChats } from '../drive/sendToChats';
import { checkAddress } from '../files/signedAddress';
import { id, nonBlank, text } from '../http/fields';
import { page, type Reply, redirect } from '../http/Reply';
import { refuse } from '../http/refuse';
import { openRoute } from '../http/route';
import { escapeHtml, pageFrame } from '../pages/pageFrame';

const MOST_PEOPLE = 20;
/**
 * A request that names a sixth room fails validation, whereas the people search just cuts its
 * result at its own limit.
 */
const MOST_ROOMS = 5;

/**
 * Callers wrap this in an arrow function when mapping, because map would otherwise pass the index
 * as isInherited. Only a deactivated person gets the reason 'left'; any other refusal is sent as
 * null.
 */
const grantPayload = ({ id: grantId, person, role }: Grant, isInherited = false) => ({
  id: grantId,
  principal_id: person.id,
  principal_type: 'User',
  role,
  name: person.name,
  inherited: isInherited,
  no_access_reason: person.refusal === 'deactivated' ? 'left' : null,
});

/**
 * Starts at the parent, so the item's own grants stay out of the result. Grants are not merged: a
 * person with a grant on two of these folders appears twice.
 */
const inheritedBy = (item: DriveItem) =>
  [...withParentFolders(item.parent)].flatMap(({ grants }) => [...grants.values()]);

const rooms = z.array(text).max(MOST_ROOMS);

/**
 * Serves both kinds of link. For a folder each row shows the path and the name, for a single file
 * just the name.
 */
function filesPage(company: Company, item: DriveItem, link: ExternalLink): Reply {
  // Files after the 200th get no row on the page.
  const files = [...filesBelow(item)].slice(0, 200);
  const rows = files.map((file) => {
    // A file 'c.txt' with the path 'a/b' is shown as 'a/b/c.txt'. The filter drops an empty path,
    // so a file without one doesn't start with a slash.
    const name = item.kind === 'folder' ? [pathOf(file), file.name].filter(Boolean).join('/') : file.name;
    // Both the address and the name are escaped because they end up in HTML, one of them inside a
    // quoted attribute.
    return `<p><a href="${escapeHtml(downloadAddress(company, link, file))}">Download ${escapeHtml(name)}</a></p>`;
  });
  return page(pageFrame(company, item.name, rows.join('') || '<p>This folder is empty.</p>'));
}

/**
 * The form has no action, so the browser posts it to the address it is on, which is the POST route
 * for the same token. The hint goes into the HTML as it is, so callers must pass fixed text and
 * not user input.
 */
function passwordPage(company: Company, hint: string, status: number): Reply {
  const form = `<form method="post"><label for="password">Password</label>
    <input id="password" name="password" type="password" required autofocus>
    <div class="actions"><button class="main">Open</button></div></form>`;
  return page(pageFrame(company, 'This link needs a password', `<p>${hint}</p>${form}`), status);
}

/**
 * The same answer covers a token without a link and a file that is not below the linked item.
 */
const closedPage = (company: Company): Reply =>
  page(pageFrame(company, 'This link is closed', '<p>Ask whoever sent it for a new one.</p>'), 410);

export const driveSharing = [
  itemRoute('GET /memberships', 'viewer', { query: pages }, ({ item, query }) => {
    // Only the item's own grants are paged. Inherited ones come complete with page 1, so a client
    // that joins the pages gets them once.
    const { items, pagination } = pageOfDrive([...item.grants.values()], query);
    // Starts at the item itself, unlike inheritedBy, so one flag on the item or on a folder above
    // it is enough.
    const isForAll = [...withParentFolders(item)].some(({ everybody }) => everybody);
    return {
      memberships: items.map((grant) => grantPayload(grant)),
      inherited_memberships: query.page === 1 ? inheritedBy(item).map((grant) => grantPayload(grant, true)) : [],
      inherited_audiences: isForAll ? ['everyone'] : [],
      pagination,
    };
  }),
  itemRoute(
    'POST /memberships',
    'manager',
    { body: z.strictObject({ principal_type: z.literal('User'), principal_id: id, role: z.enum(driveRoles) }) },
    ({ company, item, body }) => {
      const person: Person =
        company.people.get(body.principal_id) ?? refuse(422, 'user_not_found', 'This person is not in the company.');
      // Grants are keyed by person, so granting again replaces the role instead of adding a second
      // grant. The old id is kept, and a client that still holds it can use it to remove the
      // grant.
      const grant = { id: item.grants.get(person)?.id ?? nextDriveId(company), person, role: body.role };
      item.grants.set(person, grant);
      return { membership: grantPayload(grant) };
    },
  ),
  itemRoute('DELETE /memberships/:membership', 'manager', {}, ({ item, params }) => {
    // The map is keyed by person but the address carries the grant's id, hence the search.
    // Inherited grants are not in this map, so they have to be removed on the folder that holds
    // them.
    const grant = [...item.grants.values()].find((each) => each.id === Number(params.membership));
    if (!grant) return refuse(404, 'not_found', 'This person had no access of their own any more.');
    item.grants.delete(grant.person);
    return {};
  }),
  driveRoute('GET /people', { query: { q: text.default('') } }, ({ company, me, query }) => {
    const wanted = query.q.trim().toLowerCase();
    // Leaves out the caller and everyone with a refusal. The text may match in the name or in the
    // email, whatever its case.
    const people = [...company.people.values()].filter(
      (person) => person !== me && !person.refusal && `${person.name} ${person.email}`.toLowerCase().includes(wanted),
    );
    return {
      people: people.slice(0, MOST_PEOPLE).map(({ id: personId, name, email }) => ({ id: personId, name, email })),
    };
  }),

  itemRoute('GET /external_links', 'editor', { query: pages }, ({ company, item, query }) => {
    const { items, pagination } = pageOfDrive(item.links, query);
    return { external_links: items.map((link) => linkPayload(company, link)), pagination };
  }),
  itemRoute(
    'POST /external_links',
    'editor',
    {
      body: z.strictObject({
        external_link: z.strictObject({
          role: z.literal('viewer'),
          expires_at: text.optional(),
          password: nonBlank.optional(),
          download_limit: id.optional(),
        }),
      }),
    },
    ({ company, item, body }) => ({
      external_link: linkPayload(company, makeExternalLink(company, item, body.external_link)),
    }),
  ),
  itemRoute('DELETE /external_links/:link', 'editor', {}, ({ item, params }) => {
    // An id that matches no link leaves the list as it was, so repeating the request succeeds as
    // well.
    item.links = item.links.filter((link) => link.id !== Number(params.link));
    return {};
  }),

  openRoute('GET /s/:token', {}, ({ company, params }) => {
    const found = findLink(company, params.token);
    if (!found) return closedPage(company);
    // A link with a password never lists its files here; they come only as the answer to the
    // posted form.
    if (found.link.passwordMark) return passwordPage(company, 'Whoever sent the link knows it.', 200);
    return filesPage(company, found.item, found.link);
  }),
  openRoute('POST /s/:token', { body: z.strictObject({ password: text }) }, ({ company, params, body }) => {
    const found = findLink(company, params.token);
    if (!found) return closedPage(company);
    // The entered password is not compared directly. It is turned into a mark together with the
    // link's token, and that mark must equal the stored one.
    const isRight = markOf(company, found.link.token, body.password) === found.link.passwordMark;
    return isRight ? filesPage(company, found.item, found.link) : passwordPage(company, 'That is not it.', 403);
  }),
  openRoute('GET /s/:token/files/:file', { query: z.looseObject({}) }, (call) => {
    const { company, params } = call;
    // Comes before the lookups, so an address that is rejected here neither reaches a file nor
    // counts as a download.
    checkAddress(call);
    const found = findLink(company, params.token);
    // The file must still be below the linked item. If it was moved out of the folder after the
    // page was made, its old download address leads to the closed page.
    const file = found && [...filesBelow(found.item)].find((each) => each.id === Number(params.file));
    if (!file) return closedPage(company);
    // Worked out before the count goes up, so a failure here does not use up a download.
    const address = addressOf(company, file, openVersion(company, file));
    found.link.downloads += 1;
    return redirect(address);
  }),

  itemRoute('POST /chat_reach', 'viewer', { body: z.strictObject({ room_ids: rooms }) }, (call) => {
    const { company, me, item, body } = call;
    // Gives one entry per requested id, in the order of the request. Repeated ids are not merged.
    return { rooms: body.room_ids.map((roomId) => reachOf(item, memberRoom(company, roomId, me).room, me)) };
  }),
  itemRoute(
    'POST /send_to_chat',
    'viewer',
    { body: z.strictObject({ room_ids: rooms, note: text, grant_access: z.boolean(), request_id: nonBlank }) },
    ({ company, me, item, body }) =>
      sendToChats(company, item, me, {
        rooms: body.room_ids,
        note: body.note,
        grantAccess: body.grant_access,
        requestId: body.request_id,
      }),
  ),
];
