export const InsightItems = ({ items }: { items: readonly string[] }) => (
  <ul>
    {items.map((item, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two may read alike
      <li key={place} dir="auto">
        {item}
      </li>
    ))}
  </ul>
);
