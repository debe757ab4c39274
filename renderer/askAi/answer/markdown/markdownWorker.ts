/*
 * Reads each posted text into a tree and posts that back, or null when it is nested too deeply.
 */
import { readMarkdown } from './readMarkdown';

self.onmessage = ({ data: text }: MessageEvent<string>) => self.postMessage(readMarkdown(text));
