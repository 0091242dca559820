import { useEffect, useState } from 'react';
import { SettingsCard, SettingsCardContent } from '../kit/settings/index.ts';
import { useTheme } from '../theme/ThemeContext.tsx';
import { DESIGN_TOKEN_GROUPS, readDesignTokens } from './design-tokens.ts';

/** The live values of the active theme. */
export function DesignTokens() {
  const { resolvedMode, effectiveColorTheme, presetTheme, font, isScenic } = useTheme();
  const [values, setValues] = useState(readDesignTokens);
  useEffect(() => {
    // The theme is written into the document in the same update.
    const frame = requestAnimationFrame(() => setValues(readDesignTokens()));
    return () => cancelAnimationFrame(frame);
  }, [resolvedMode, effectiveColorTheme, presetTheme, font, isScenic]);
  return (
    <SettingsCard>
      {DESIGN_TOKEN_GROUPS.map(({ title, description, type, tokens }) => (
        <SettingsCardContent key={title}>
          <h4 className="font-medium">{title}</h4>
          <p className="text-muted-foreground">{description}</p>
          <dl className="mt-2 divide-y divide-border/50 font-mono text-xs">
            {tokens
              .filter((token) => values.has(token))
              .map((token) => (
                <div key={token} className="flex gap-3 py-1.5">
                  <dt className="w-[220px] max-w-1/2 shrink-0 break-all">{token}</dt>
                  <dd className="min-w-0 flex-1 break-all text-muted-foreground">
                    {type === 'color' && (
                      <span
                        aria-hidden
                        className="mr-2 inline-block size-3 rounded-[3px] align-[-1.5px] ring-1 ring-foreground/15 ring-inset"
                        style={{ background: `var(${token})` }}
                      />
                    )}
                    {values.get(token)}
                    {token.startsWith('--font-') && token !== '--font-size-base' && (
                      <span
                        className="block truncate text-sm text-foreground"
                        style={{ fontFamily: `var(${token})` }}
                      >
                        The quick brown fox jumps over the lazy dog
                      </span>
                    )}
                  </dd>
                </div>
              ))}
          </dl>
        </SettingsCardContent>
      ))}
    </SettingsCard>
  );
}
