export const InsightItems = ({ items }: { items: readonly string[] }) => (
  <ul>
    {items.map((item, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two items may have the same text
      <li key={place} dir="auto">
        {item}
      </li>
    ))}
  </ul>
);
