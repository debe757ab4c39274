type Headers = Record<string, string | string[]>;

/**
 * Chromium holds our side of a page to the page's own security policy, so the policy that the host gives it must let our
 * connection through.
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
