import { Plus } from 'lucide-react';
import { ConnectPage } from './ConnectPage.tsx';

/** Says what can be connected, and how. */
export function AddSourceInfoPage({ onConnect }: { onConnect: () => void }) {
  return (
    <ConnectPage
      title="Connect Any App"
      tagline="Add a new data source for your agent"
      avatar={<Plus aria-hidden className="size-4 text-muted-foreground" />}
      onConnect={onConnect}
    >
      <p>
        Click Connect to start adding a new app. The AI will walk you through the setup — just tell it what
        you want to connect and it will handle the rest.
      </p>
      <p>You can connect three types of apps:</p>
      <ul className="list-disc space-y-1 pl-5 text-muted-foreground">
        <li>MCP servers — connect to any MCP-compatible service for tool access</li>
        <li>REST APIs — connect to any API with OAuth or API key authentication</li>
        <li>Local folders — give the agent access to files on your machine</li>
      </ul>
    </ConnectPage>
  );
}
