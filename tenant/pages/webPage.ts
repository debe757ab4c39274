import type { Company } from '../company/Company';
import { page, type Reply } from '../http/Reply';
import { escapeHtml, pageFrame } from './pageFrame';

/** Titles of the website's pages. The first matching pattern counts. */
const pages: [RegExp, string][] = [
  [/^\/apps\/tasks\/my_tasks\/\d/, 'One of your tasks'],
  [/^\/apps\/tasks\b.*\bnew\b/, 'A new task'],
  [/^\/apps\/tasks\b/, 'Your tasks'],
  [/^\/apps\/calendar\/events\/new\b/, 'A new event'],
  [/^\/apps\/calendar\/events\//, 'An event with its guests'],
  [/^\/apps\/calendar\b/, 'Your calendar'],
  [/^\/apps\/chat\/rooms\//, 'A conversation'],
  [/^\/apps\/chat\b/, 'Your conversations'],
  [/^\/apps\/ai-notepad\/meetings\//, 'A note'],
  [/^\/apps\/ai-notepad\b/, 'Your notes'],
  [/^\/apps\/recorder\/recordings\//, 'A recording'],
  [/^\/apps\/recorder\b/, 'Your recordings'],
  [/^\/apps\/drive\/drives\//, 'A file or folder'],
  [/^\/apps\/drive\b/, 'Your drive'],
  [/^\/apps\/ask-ai\b|^\/ask_ai\b/, 'Ask AI'],
  [/^\/apps\/crm\/activities\//, 'A customer activity'],
  [/^\/users\/password\//, 'A new password'],
  [/^\/case\b/, 'A question to the support'],
];

/**
 * Returns a placeholder for a page of the company's website. The client opens such pages in the browser, but the mock
 * server has no real ones.
 */
export function webPage(company: Company, { pathname }: URL): Reply {
  const title = pages.find(([address]) => address.test(pathname))?.[1] ?? 'A page of the web site';
  const text = `<p>On the web site of a real company this page would stand here. ${escapeHtml(company.seed.name)} is a stand-in and has none.</p>
  <p>${escapeHtml(pathname)}</p>`;
  return page(pageFrame(company, title, text));
}
