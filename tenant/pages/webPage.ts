import type { Company } from '../company/Company';
import { page, type Reply } from '../http/Reply';
import { escapeHtml, pageFrame } from './pageFrame';

/** What the client opens in the browser: the company's web site, which has no other pages here. */
export function webPage(company: Company, address: URL): Reply {
  const name = escapeHtml(company.seed.name);
  const text = `<p>This is the web site of ${name}. The client opened ${escapeHtml(address.pathname)} here.</p>`;
  return page(pageFrame(company, `${company.seed.name} on the web`, text));
}
