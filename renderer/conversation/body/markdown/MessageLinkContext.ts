import { createContext } from 'react';

export interface MessageLinks {
  /** The tenant's, for links that are written without their host. */
  domain?: string;
  onOpenLink?: (address: string) => void;
}

export const MessageLinkContext = createContext<MessageLinks>({});
