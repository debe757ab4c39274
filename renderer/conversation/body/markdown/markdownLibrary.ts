import { LateComponent } from './LateComponent';

/** Draws any markdown. It is loaded later, so that the page starts faster. */
export const markdownLibrary = new LateComponent(async () => (await import('./MarkdownDocument')).MarkdownDocument);

export const preloadMarkdown = () => markdownLibrary.preload();
