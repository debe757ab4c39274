import { LateComponent } from './LateComponent';

/** Renders any markdown. Loaded after the app has started, because the library is large. */
export const markdownLibrary = new LateComponent(async () => (await import('./MarkdownDocument')).MarkdownDocument);

export const preloadMarkdown = () => markdownLibrary.preload();
