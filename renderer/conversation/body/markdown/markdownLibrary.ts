import { LateComponent } from './LateComponent';

/** What draws any markdown, in a file that the page's first view doesn't wait for. */
export const markdownLibrary = new LateComponent(async () => (await import('./MarkdownDocument')).MarkdownDocument);

export const preloadMarkdown = () => markdownLibrary.preload();
