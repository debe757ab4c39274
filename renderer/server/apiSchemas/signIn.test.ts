/*
 * Checks the schemas for sign-in, tenants, the app rail, the theme and tasks, mostly with tables
 * of responses for `testResponses`. Besides accepting and refusing, the rows record what parsing
 * changes: a missing list becomes an empty one, and invalid records disappear from lists.
 */
import { describe, expect, it } from 'vitest';
import { brandingThemeSchema, desktopBootstrapSchema, taskCreateResponseSchema, tasksConfigSchema } from './desktop';
import { businessesByEmailSchema, loginConfigSchema, loginResponseSchema, profileResponseSchema } from './signIn';
import { refused, same, testResponses } from './testResponses';

describe('schemas for server responses about the sign-in', () => {
  // The tenant without subdomain is dropped rather than refused because it is the only record:
  // `mainListOf` refuses a list without valid records only if it had more than one. The row
  // without providers shows that the default is filled in even inside the nested `login_methods`.
  testResponses([
    ['a sign-in with only a session token', loginResponseSchema, { access_token: 'a' }, same],
    ['a sign-in without session token', loginResponseSchema, { user: { id: 1 } }, refused],
    ['a profile without user', profileResponseSchema, { preferences: {} }, refused],
    ['no tenants', businessesByEmailSchema, { total_count: 0 }, { businesses: [], total_count: 0 }],
    ['tenants that are null', businessesByEmailSchema, { businesses: null }, refused],
    ['a tenant without subdomain', businessesByEmailSchema, { businesses: [{ id: 1, name: 'A' }] }, { businesses: [] }],
    [
      'no single sign-on providers',
      loginConfigSchema,
      { login_methods: { two_factor: true } },
      { login_methods: { two_factor: true, sso_providers: [] } },
    ],
    ['an endpoint that is not a string', loginConfigSchema, { api_endpoints: { login: 1 } }, refused],
  ]);

  it('two responses without a list don’t share the same empty list', () => {
    // With a shared array, a caller that adds a tenant to one result would change the other one
    // too.
    const [first, second] = [businessesByEmailSchema.parse({}), businessesByEmailSchema.parse({})];
    expect(first.businesses).not.toBe(second.businesses);
  });
});

describe('schemas for server responses about the app rail, the theme and tasks', () => {
  // A complete response that the rows below vary by spreading it. Its null values matter: `same`
  // proves that they are kept and not removed.
  const bootstrap = {
    bootstrap_version: 1,
    user: { id: 1 },
    business: { id: 2 },
    rail: { landing: null, apps: [{ key: 'mail', enabled: true, accessible: false, denial_reason: null }] },
    apps: {},
  };
  const task = { id: 1, title: 'Call', url_in_app: '/tasks/1' };
  const tasks = { enabled: true, can_create: true, priority_enabled: false, priorities: [], categories: ['a'] };
  // The incomplete entry `{ key: 'new' }` is dropped, which leaves exactly `bootstrap`. For
  // `landing`, null and missing differ: null is accepted, but without the key the response is
  // refused. The same goes for `priorities`, where an empty list passes and undefined doesn't.
  testResponses([
    [
      'an app rail without a first app, and with an app that this client does not know',
      desktopBootstrapSchema,
      bootstrap,
      same,
    ],
    [
      'an app rail with an incomplete entry',
      desktopBootstrapSchema,
      { ...bootstrap, rail: { landing: null, apps: [{ key: 'new' }, ...bootstrap.rail.apps] } },
      bootstrap,
    ],
    [
      'an app rail without the field for its first app',
      desktopBootstrapSchema,
      { ...bootstrap, rail: { apps: [] } },
      refused,
    ],
    ['a notepad without its sections', desktopBootstrapSchema, { ...bootstrap, apps: { ai_notepad: {} } }, same],
    ['a theme with one colour', brandingThemeSchema, { theme: { tokens: { brand_primary: '#123456' } } }, same],
    ['a colour that is a number', brandingThemeSchema, { theme: { tokens: { brand_primary: 123456 } } }, refused],
    ['a task configuration', tasksConfigSchema, { tasks }, same],
    [
      'a task configuration without priorities',
      tasksConfigSchema,
      { tasks: { ...tasks, priorities: undefined } },
      refused,
    ],
    ['a new task', taskCreateResponseSchema, { task, warnings: ['short'] }, same],
    ['a new task without address', taskCreateResponseSchema, { task: { ...task, url_in_app: null } }, refused],
  ]);
});
