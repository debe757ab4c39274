import { type Content, replaceText } from './content';
import { LINK_SCHEMES, longestFirst, type OpenUrl } from './linkify';
import { MessageLink } from './MessageLink';

/**
 * Returns the complete URL. Ignores upper and lower case, because phones write "Https://" at the beginning of a
 * message.
 */
const hrefOf = (url: string) =>
  LINK_SCHEMES.some((scheme) => url.toLowerCase().startsWith(scheme)) ? url : `https://${url}`;

/** Turns the URLs into links, the longest first. Otherwise, "a.example" would become a link inside "a.example/b". */
export function linkifyUrls(
  content: Content,
  urls: readonly string[] | null | undefined,
  domain: string,
  openUrl?: OpenUrl,
): Content {
  let linked = content;
  for (const url of longestFirst(urls ?? [])) {
    linked = replaceText(linked, url, (_url, place) => (
      <MessageLink key={`${url}-${place}`} href={hrefOf(url)} domain={domain} openUrl={openUrl}>
        {url}
      </MessageLink>
    ));
  }
  return linked;
}
