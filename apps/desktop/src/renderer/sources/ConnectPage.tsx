import type { ReactNode } from 'react';
import { Button } from '../kit/buttons/button.tsx';
import { Info_Page } from '../kit/info/index.ts';
import { DetailPage } from '../page-parts/DetailPage.tsx';

interface ConnectPageProps {
  title: string;
  tagline?: string;
  avatar: ReactNode;
  isConnecting?: boolean;
  onConnect: () => void;
  /** What will happen. */
  children: ReactNode;
}

/** The page of what is not connected yet. */
export function ConnectPage({
  title,
  tagline,
  avatar,
  isConnecting = false,
  onConnect,
  children,
}: ConnectPageProps) {
  return (
    <DetailPage
      title={title}
      hero={
        <div className="flex items-start gap-4">
          <Info_Page.Hero avatar={avatar} title={title} tagline={tagline} className="min-w-0 flex-1" />
          <Button size="sm" disabled={isConnecting} onClick={onConnect}>
            {isConnecting ? 'Connecting...' : 'Connect'}
          </Button>
        </div>
      }
    >
      <div className="flex flex-col gap-3 rounded-[8px] bg-background px-4 py-3 shadow-minimal">
        {children}
      </div>
    </DetailPage>
  );
}
