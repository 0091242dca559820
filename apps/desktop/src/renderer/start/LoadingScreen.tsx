import { Loader } from 'lucide-react';

/** Carries on the loading indicator that the page shows before any script runs, with the page's own styles. */
export function LoadingScreen() {
  return (
    <div id="_loader" role="status" aria-label="Loading">
      <Loader aria-hidden />
    </div>
  );
}
