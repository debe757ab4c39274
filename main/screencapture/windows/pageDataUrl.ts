/**
 * Percent-encodes the markup, because a raw "#" would start the URL's fragment.
 */
export function pageDataUrl(markup: string): string {
  return `data:text/html;charset=utf-8,${encodeURIComponent(markup)}`;
}
