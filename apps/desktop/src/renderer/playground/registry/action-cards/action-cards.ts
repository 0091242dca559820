import type { ComponentEntry } from '../types.ts';
import { chart } from './chart.tsx';
import { codeFile, command, config, diff, pullRequest } from './code.tsx';
import { comparison, documentDraft, fileAttachment, linkPreview, research } from './documents.tsx';
import { pdfDocument, photograph } from './files.tsx';
import { form, paymentLink } from './forms.tsx';
import { contact, email, slackMessage, translation } from './messages.tsx';
import { apiRequest, databaseQuery, deployment, notification, schedule } from './operations.tsx';
import { board, calendarEvent, issue, meetingNotes, timeline } from './planning.tsx';
import { dataTable, spreadsheet } from './tables.tsx';

/** What agents prepare for people, each on a card of its own. */
export const actionCardsComponents: ComponentEntry[] = [
  email,
  command,
  slackMessage,
  codeFile,
  calendarEvent,
  paymentLink,
  form,
  issue,
  dataTable,
  spreadsheet,
  chart,
  pdfDocument,
  photograph,
  pullRequest,
  apiRequest,
  databaseQuery,
  config,
  deployment,
  documentDraft,
  meetingNotes,
  linkPreview,
  notification,
  fileAttachment,
  diff,
  schedule,
  research,
  comparison,
  translation,
  contact,
  board,
  timeline,
];
