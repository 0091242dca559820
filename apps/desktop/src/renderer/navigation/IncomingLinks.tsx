import { lazy, Suspense, useEffect, useState } from 'react';
import { useNavigation } from './NavigationContext.tsx';
import { takeLinks } from './take-links.ts';

const LinkConsent = lazy(async () => ({ default: (await import('./LinkConsent.tsx')).LinkConsent }));

/** Has the window follow the links that lead to it. The user decides about those that a stranger may have made. */
export function IncomingLinks() {
  const { navigate } = useNavigation();
  const [questions, setQuestions] = useState<readonly string[]>([]);
  useEffect(
    () => takeLinks({ navigate, ask: (route) => setQuestions((known) => [...known, route]) }),
    [navigate],
  );
  const [route] = questions;
  if (route === undefined) return null;
  return (
    <Suspense>
      <LinkConsent
        key={questions.length}
        route={route}
        onAnswer={async (isAllowed) => {
          setQuestions((known) => known.slice(1));
          const { followLink } = await import('./deep-links.ts');
          if (isAllowed) await followLink(route, navigate);
        }}
      />
    </Suspense>
  );
}
