import { LazyComponent } from './LazyComponent';

/** Renders any markdown. Loaded after the app has started, because the library is large. */
export const markdownLibrary = new LazyComponent(async () => (await import('./MarkdownDocument')).MarkdownDocument);

export const preloadMarkdown = () => markdownLibrary.preload();
