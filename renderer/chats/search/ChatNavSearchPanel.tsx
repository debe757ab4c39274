interface ChatNavSearchPanelProps {
  /** As typed. */
  searchText: string;
  /** The room that the search is narrowed to. */
  scopeRoomId: number | null;
  onOpenConversation: (id: number, isGroupChat: boolean) => void;
}

/** What a search finds beyond the person's own list. */
export function ChatNavSearchPanel(_props: ChatNavSearchPanelProps) {
  return null;
}
