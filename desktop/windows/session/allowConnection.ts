type Headers = Record<string, string | string[]>;

/**
 * Allows the bridge's own connection in a page's security policy. Chromium applies the policy to the bridge too, and
 * would otherwise block the connection.
 */
export function allowConnection(headers: Headers, origin: string): Headers {
  const allow = (policy: string): string => {
    const directives = policy.split(';').map((directive) => directive.trim());
    const sources = (name: string) => directives.find((directive) => directive.startsWith(`${name} `));
    const connect = sources('connect-src') ?? sources('default-src')?.replace('default-src', 'connect-src');
    if (!connect) return policy;
    const others = directives.filter((directive) => directive && !directive.startsWith('connect-src '));
    return [...others, `${connect.replace(" 'none'", '')} ${origin}`].join('; ');
  };
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) =>
      /^content-security-policy$/i.test(name) ? [name, [value].flat().map(allow)] : [name, value],
    ),
  );
}
