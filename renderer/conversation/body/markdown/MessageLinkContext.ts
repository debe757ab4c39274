import { createContext } from 'react';

export interface MessageLinks {
  /** The company's domain, which completes relative links. */
  domain?: string;
  onOpenLink?: (address: string) => void;
}

export const MessageLinkContext = createContext<MessageLinks>({});
