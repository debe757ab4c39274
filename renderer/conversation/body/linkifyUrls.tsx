import { type Content, replaceText } from './content';
import { LINK_SCHEMES, longestFirst, type OpenUrl } from './linkify';
import { MessageLink } from './MessageLink';

/**
 * Returns the complete URL. Upper and lower case don't matter, because phones begin a message with a capital letter,
 * even if it is a URL.
 */
const hrefOf = (url: string) =>
  LINK_SCHEMES.some((scheme) => url.toLowerCase().startsWith(scheme)) ? url : `https://${url}`;

/** Replaces long URLs first. A short URL may be the beginning of a long one, which would then be cut in two. */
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
