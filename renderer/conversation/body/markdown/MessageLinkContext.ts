import { createContext } from 'react';

export interface MessageLinks {
  /** The company's domain, for links without a host. */
  domain?: string;
  onOpenLink?: (address: string) => void;
}

export const MessageLinkContext = createContext<MessageLinks>({});
