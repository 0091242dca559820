import { cn } from '@zentrove/ui';
import { Braces, FileCode, GitCompare, GitPullRequest, Terminal } from 'lucide-react';
import { TINTED_TEXT } from '../../../kit/info/tinted-text.ts';
import { field } from '../props.ts';
import { cardEntry } from './card-entry.tsx';
import { BRAND, CodeBlock, MetaRow, SampleCard, StatusBadge, TONES, type Tone } from './card-parts.tsx';

export const command = cardEntry({
  id: 'action-card-command',
  name: 'Terminal Command',
  description: 'Terminal command card with Run action',
  component: CommandCardSample,
  props: [
    field('command', 'Shell command', 'npm install...', 'npm install @tanstack/react-query'),
    field('description', 'Description', '', ''),
  ],
  variants: [
    {
      name: 'npm install',
      description: 'Package install',
      props: { command: 'npm install @tanstack/react-query', description: 'Install dependencies' },
    },
    {
      name: 'Git',
      description: 'Git workflow',
      props: { command: 'git checkout -b export-csv && git add -A && git commit -m "Export tables as CSV"' },
    },
    {
      name: 'Docker',
      description: 'Docker deploy',
      props: {
        command: 'docker compose -f docker-compose.prod.yml up -d --build',
        description: 'Deploy production',
      },
    },
  ],
  mockData: () => ({}),
});

function CommandCardSample({ command, description }: { command: string; description?: string }) {
  return (
    <SampleCard
      icon={<Terminal />}
      title="Terminal Command"
      tag={description}
      actions={{ Copy: 'Copy', 'Run in Background': 'Run bg', Run: 'Run' }}
    >
      <p className="rounded-md bg-foreground/5 px-3 py-2 font-mono">
        <span className="text-muted-foreground select-none">$ </span>
        {command}
      </p>
    </SampleCard>
  );
}

export const codeFile = cardEntry({
  id: 'action-card-code',
  name: 'Code File',
  description: 'Code file card with Create File action',
  component: CodeFileCardSample,
  props: [
    field('filename', 'Filename', 'utils.ts', 'format-date.ts'),
    field('language', 'Language', 'TypeScript', 'TypeScript'),
  ],
  variants: [
    {
      name: 'TypeScript',
      description: 'Utility function',
      props: {
        filename: 'src/utils/format-date.ts',
        language: 'TypeScript',
        code: `export function formatDate(date: Date, locale = 'en-US'): string {
  return date.toLocaleDateString(locale, {
    year: 'numeric',
    month: 'long',
    day: 'numeric',
  });
}`,
      },
    },
    {
      name: 'Python',
      description: 'Data processing',
      props: {
        filename: 'scripts/clean_customers.py',
        language: 'Python',
        code: `def clean_customers(path: str) -> None:
    customers = pd.read_csv(path)
    customers = customers.drop_duplicates()
    customers = customers.dropna(subset=["id"])
    customers.to_csv(path, index=False)
    print(f"{len(customers)} customers left")`,
      },
    },
  ],
  mockData: () => ({ code: "export const greeting = 'Hello';" }),
});

function CodeFileCardSample(props: { filename: string; language: string; code: string }) {
  return (
    <SampleCard
      icon={<FileCode />}
      title={props.filename}
      tag={props.language}
      brandColor="var(--success)"
      actions={{ Copy: 'Copy', 'Create File': 'Create' }}
    >
      <CodeBlock>{props.code}</CodeBlock>
    </SampleCard>
  );
}

export const config = cardEntry({
  id: 'action-card-json',
  name: 'JSON / Config',
  description: 'Collapsible JSON/YAML config viewer',
  component: JSONConfigCardSample,
  props: [field('title', 'Title', 'config.json', 'tsconfig.json')],
  variants: [
    {
      name: 'tsconfig.json',
      description: 'TypeScript configuration',
      props: {
        title: 'tsconfig.json',
        content: `{
  "compilerOptions": {
    "target": "ES2023",
    "module": "ESNext",
    "moduleResolution": "bundler",
    "jsx": "react-jsx",
    "strict": true,
    "skipLibCheck": true,
    "noEmit": true
  },
  "include": ["src", "tests"],
  "exclude": ["node_modules", "dist"]
}`,
      },
    },
    {
      name: 'Package.json',
      description: 'npm configuration',
      props: {
        title: 'package.json',
        content: `{
  "name": "dashboard",
  "version": "1.4.0",
  "scripts": {
    "dev": "vite",
    "build": "vite build",
    "test": "vitest run"
  },
  "dependencies": {
    "react": "^19.0.0",
    "react-dom": "^19.0.0"
  }
}`,
      },
    },
  ],
  mockData: () => ({ content: '{ "strict": true }' }),
});

function JSONConfigCardSample({ title, content }: { title: string; content: string }) {
  return (
    <SampleCard
      icon={<Braces />}
      title={title}
      actions={{ Copy: 'Copy', Validate: 'Validate', 'Apply Config': 'Apply' }}
    >
      <CodeBlock>{content}</CodeBlock>
    </SampleCard>
  );
}

export const pullRequest = cardEntry({
  id: 'action-card-pr',
  name: 'Pull Request',
  description: 'PR card with diff stats and GitHub branding',
  component: PRCardSample,
  props: [
    field('number', 'PR number', '142', '142'),
    field('title', 'PR title', 'Title', 'Add action card components'),
  ],
  variants: [
    {
      name: 'Default',
      description: 'Feature PR',
      props: {
        number: 142,
        title: 'Add action card components',
        branch: 'feature/action-cards',
        baseBranch: 'main',
        additions: 847,
        deletions: 23,
        reviewers: ['@mia', '@jonas'],
        checks: 'Passing',
      },
    },
    {
      name: 'Failing Checks',
      description: 'PR with failing CI',
      props: {
        number: 139,
        title: 'Fix dates in other time zones',
        branch: 'fix/time-zones',
        baseBranch: 'main',
        additions: 34,
        deletions: 12,
        reviewers: ['@mia'],
        checks: 'Failing',
      },
    },
  ],
  mockData: () => ({
    number: 1,
    branch: 'feat/x',
    baseBranch: 'main',
    additions: 10,
    deletions: 5,
    reviewers: [],
    checks: 'Pending',
  }),
});

const CHECK_TONES: Record<string, Tone> = { Passing: 'success', Failing: 'destructive' };

function PRCardSample(props: {
  number: number | string;
  title: string;
  branch: string;
  baseBranch: string;
  additions: number;
  deletions: number;
  reviewers: string[];
  checks: string;
}) {
  const branch = 'rounded px-1.5 py-0.5 font-mono text-[11px]';
  return (
    <SampleCard
      icon={<GitPullRequest />}
      title={props.title}
      tag={`#${props.number}`}
      brandColor={BRAND.github}
      actions={{ Copy: 'Copy', 'View on GitHub': 'View', 'Create PR': 'Create PR' }}
    >
      <p className="flex flex-wrap items-center gap-2">
        <span className={cn(branch, TONES.accent)}>{props.branch}</span>
        <span className="text-muted-foreground">into</span>
        <span className={cn(branch, 'bg-foreground/5')}>{props.baseBranch}</span>
      </p>
      <p className="flex flex-wrap items-center gap-2">
        <span className={cn('font-mono', TINTED_TEXT.success)}>+{props.additions}</span>
        <span className={cn('font-mono', TINTED_TEXT.destructive)}>-{props.deletions}</span>
        <span className="text-muted-foreground">·</span>
        <StatusBadge label={props.checks} color={CHECK_TONES[props.checks] ?? 'info'} />
      </p>
      <MetaRow label="Reviewers" value={props.reviewers.join(', ')} />
    </SampleCard>
  );
}

interface DiffLine {
  type: '+' | '-' | ' ';
  line: string;
}

export const diff = cardEntry({
  id: 'action-card-diff',
  name: 'Diff / Comparison',
  description: 'Unified diff view with +/- highlighting',
  component: DiffCardSample,
  props: [field('title', 'Diff title', 'Changes', 'src/config/api.ts')],
  variants: [
    {
      name: 'Code Change',
      description: 'Typical code diff',
      props: {
        title: 'src/config/api.ts',
        additions: 4,
        deletions: 2,
        hunks: [
          { type: ' ', line: 'export const api = {' },
          { type: '-', line: "  url: 'http://localhost:3000'," },
          { type: '-', line: '  timeout: 5000,' },
          { type: '+', line: "  url: process.env.API_URL ?? 'http://localhost:3000'," },
          { type: '+', line: '  timeout: Number(process.env.API_TIMEOUT ?? 5000),' },
          { type: '+', line: '  retries: 3,' },
          { type: '+', line: '  retryDelay: 1000,' },
          { type: ' ', line: '};' },
        ],
      },
    },
  ],
  mockData: () => ({
    additions: 1,
    deletions: 1,
    hunks: [
      { type: '-' as const, line: 'old' },
      { type: '+' as const, line: 'new' },
    ],
  }),
});

const LINE_TONES = {
  '+': `bg-success/5 ${TINTED_TEXT.success}`,
  '-': `bg-destructive/5 ${TINTED_TEXT.destructive}`,
  ' ': 'text-muted-foreground',
};

function DiffCardSample(props: { title: string; additions: number; deletions: number; hunks: DiffLine[] }) {
  return (
    <SampleCard
      icon={<GitCompare />}
      title={props.title}
      tag={`+${props.additions} -${props.deletions}`}
      actions={{ 'Copy Diff': 'Copy diff', 'View Full': 'View full', 'Apply Changes': 'Apply' }}
    >
      <div className="overflow-hidden rounded-md border border-foreground/8 py-1 font-mono text-[12px]">
        {props.hunks.map(({ type, line }, index) => (
          <div key={index} className={cn('flex gap-2 px-3 py-0.5', LINE_TONES[type])}>
            <span className="whitespace-pre opacity-50 select-none">{type}</span>
            <span className="min-w-0 whitespace-pre-wrap">{line}</span>
          </div>
        ))}
      </div>
    </SampleCard>
  );
}
