import { LongText, Spinner, usePlatform } from '@zentrove/ui';
import { FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Empty, EmptyDescription, EmptyHeader, EmptyMedia, EmptyTitle } from '../kit/lists/empty.tsx';
import { ScrollArea } from '../kit/lists/scroll-area.tsx';

/** Shows the text of one file, or how to choose one. */
export function FileViewer({ path }: { path?: string }) {
  if (!path) {
    return (
      <Empty className="h-full">
        <EmptyHeader>
          <EmptyMedia className="size-12 rounded-[12px] bg-muted text-muted-foreground">
            <FileText aria-hidden className="size-6" />
          </EmptyMedia>
          <EmptyTitle>No file selected</EmptyTitle>
          <EmptyDescription>Click a file path in the chat to view it here</EmptyDescription>
        </EmptyHeader>
      </Empty>
    );
  }
  return (
    <div className="flex h-full flex-col">
      <header className="flex shrink-0 items-center gap-2 border-b px-4 py-2 text-muted-foreground">
        <FileText aria-hidden className="size-4 shrink-0" />
        <span title={path} className="truncate font-mono text-xs select-all">
          {path}
        </span>
      </header>
      <ScrollArea className="min-h-0 flex-1">
        <FileContent key={path} path={path} />
      </ScrollArea>
    </div>
  );
}

function FileContent({ path }: { path: string }) {
  const file = useFileText(path);
  if (!file) {
    return (
      <div className="flex flex-col items-center gap-3 p-8 text-sm text-muted-foreground">
        <Spinner />
        Loading content...
      </div>
    );
  }
  if ('error' in file) {
    return (
      <div role="alert" className="p-8 text-center text-sm wrap-anywhere">
        <p className="font-medium text-destructive">Error loading file</p>
        <p className="mt-1 text-muted-foreground">{file.error}</p>
      </div>
    );
  }
  return (
    <pre className="p-4 font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap">
      <LongText>{file.text}</LongText>
    </pre>
  );
}

function useFileText(path: string): { text: string } | { error: string } | undefined {
  const { onReadFile } = usePlatform();
  const [file, setFile] = useState<{ text: string } | { error: string }>();
  useEffect(() => {
    let isCurrent = true;
    const show = (result: { text: string } | { error: string }) => isCurrent && setFile(result);
    onReadFile?.(path).then(
      (text) => show({ text }),
      (error: unknown) => show({ error: (error instanceof Error && error.message) || 'Failed to load file' }),
    );
    return () => {
      isCurrent = false;
    };
  }, [path, onReadFile]);
  return file;
}
