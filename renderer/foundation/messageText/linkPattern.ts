/** Includes Chinese and Japanese punctuation, because no space separates it from an address. */
const NO_ADDRESS = String.raw`\s<>"“”„«»\x60、。「」『』【】《》（），：；！？`;
const IN_BRACKETS = String.raw`\([^${NO_ADDRESS}()]*\)|\[[^${NO_ADDRESS}[\]]*\]`;
/**
 * Matches a web address without its scheme. Ends before quotation marks and unpaired brackets, because these belong to
 * the surrounding text.
 */
export const ADDRESS = String.raw`(?:[^${NO_ADDRESS}()[\]]|${IN_BRACKETS})*(?:[^${NO_ADDRESS}()[\]{}.,;:!?'’…*~]|${IN_BRACKETS})`;
export const LINK_PATTERN = new RegExp(
  String.raw`(?:(?:https?|ftps?|sftp|smtp|pop3|imap|ssh|telnet|rdp):\/\/|(?<![\w@.-])www\.)${ADDRESS}`,
  'gi',
);
