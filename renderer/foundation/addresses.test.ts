// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from 'vitest';
import { blobKeyOf, resolveMediaUrl, withCacheBuster, withRequestToken, withSessionParam } from './addresses';
import { discoveryBaseHost, productDomain } from './identity/discovery';
import { primaryHostSwitch, readTenantHosts, saveTenantHosts } from './identity/tenantHosts';
import { isTenantUrl } from './isTenantUrl';
import { AppNav } from './session/AppNav';

// Tenant hosts are kept in local storage, so entries from one test must not reach the next.
beforeEach(() => {
  localStorage.clear();
  AppNav.Set('domain', 'acme.example.com');
});

describe('adding the session token to addresses', () => {
  // A path and the tenant's own host get the token, placed before the fragment. The other rows
  // must come back unchanged. URL parsers ignore a leading space or a tab and read a backslash as
  // a slash, so those addresses lead to another host. Text before an @ is user information and not
  // the host. The last address already carries a signature.
  it.each([
    ['/files/1?a=b#top', '/files/1?a=b&request_token=T#top'],
    ['https://acme.example.com/f', 'https://acme.example.com/f?request_token=T'],
    ['https://elsewhere.example.org/f', 'https://elsewhere.example.org/f'],
    ['//elsewhere.example.org/f', '//elsewhere.example.org/f'],
    [' https://elsewhere.example.org/f', ' https://elsewhere.example.org/f'],
    ['ht\ttps://elsewhere.example.org/f', 'ht\ttps://elsewhere.example.org/f'],
    ['/\\elsewhere.example.org/f', '/\\elsewhere.example.org/f'],
    ['https://acme.example.com@evil.example.org/', 'https://acme.example.com@evil.example.org/'],
    ['https://acme.example.com/s?x-amz-signature=1', 'https://acme.example.com/s?x-amz-signature=1'],
  ])('adds the session token only to addresses of the tenant: %s', (address, expected) => {
    expect(withRequestToken(address, true, 'T')).toBe(expected);
  });

  it('adds the session token to an address as a parameter named _morel_session_id', () => {
    expect(withSessionParam('/a?b=1', 'T')).toBe('/a?b=1&_morel_session_id=T');
  });
});

it('makes media addresses absolute and adds the session token', () => {
  expect(resolveMediaUrl('/p.png', '', 'T')).toBe('https://acme.example.com/p.png?request_token=T');
  // A blob address is already complete, so it gets neither a host nor a token.
  expect(resolveMediaUrl('blob:x', 'https://a.example/b')).toBe('blob:x');
  // The time stamp joins the existing query and stays in front of the fragment.
  expect(withCacheBuster('/a?b#c')).toMatch(/^\/a\?b&tsp=\d+#c$/);
});

it('identifies a stored file by the ID in its signed address', () => {
  // Builds a token from Base64 JSON without padding, followed by two hyphens and a signature.
  const token = `${btoa(JSON.stringify({ _rails: { data: 17 } })).replace(/=+$/, '')}--0aF`;
  expect(blobKeyOf(`https://h/rails/active_storage/blobs/redirect/${token}/a.png?x=1`)).toBe('as-blob:17');
  // An address without such a token is identified by itself, minus its query.
  expect(blobKeyOf('https://h/a.png?x=1')).toBe('https://h/a.png');
});

it('trusts only the tenant’s own domain and direct subdomains of the product, even if the server lists other hosts', () => {
  const domain = `acme.${discoveryBaseHost}`;
  const main = `acme.${productDomain}`;
  // The third host is two levels below the product's domain and the fourth is unrelated, so
  // neither may be stored.
  const company = { hosts: [domain, main, `a.b.${productDomain}`, 'other.example.org'], primary_host: main };
  expect(primaryHostSwitch(domain, company)).toBe(main);
  expect(primaryHostSwitch(domain, { ...company, primary_host: 'other.example.org' })).toBeNull();
  saveTenantHosts(domain, company);
  expect(readTenantHosts(domain)).toEqual([domain, main]);
  // Saving the hosts of another domain replaces the entry, so the first domain has none
  // afterwards.
  saveTenantHosts('missing.example.com', company);
  expect(readTenantHosts(domain)).toEqual([]);
  // A host without a scheme is accepted, but plain http and an empty address aren't.
  expect([isTenantUrl(`${main}/x`, domain), isTenantUrl(`http://${domain}`, domain), isTenantUrl('', domain)]).toEqual([
    true,
    false,
    false,
  ]);
});
