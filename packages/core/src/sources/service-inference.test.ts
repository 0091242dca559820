import { expect, test } from 'vitest';
import {
  inferGoogleServiceFromUrl as google,
  inferMicrosoftServiceFromUrl as microsoft,
  inferQboServiceFromUrl as qbo,
  inferSlackServiceFromUrl as slack,
  inferXeroServiceFromUrl as xero,
} from './service-inference.ts';

test.each<[(url: string | undefined) => string | undefined, string | undefined, string | undefined]>([
  [google, undefined, undefined],
  [google, 'gmail.googleapis.com', undefined],
  [google, 'https://GMAIL.googleapis.com/any', 'gmail'],
  [google, 'https://www.googleapis.com/calendar/v3', 'calendar'],
  [google, 'https://googleapis.com/Drive/v3/files', 'drive'],
  [google, 'https://www.googleapis.com/v1/documents/x', 'docs'],
  [google, 'https://www.googleapis.com/v4/spreadsheets', 'sheets'],
  [google, 'https://www.googleapis.com/oauth2/v2', undefined],
  [google, 'https://constructor/', undefined],
  [google, 'https://www.googleapis.com.evil.example/drive/v3', undefined],
  [slack, 'https://slack.com/api', 'full'],
  [slack, 'https://team.slack.com/api', undefined],
  [microsoft, 'https://graph.microsoft.com/v1.0/me/calendarView', 'microsoft-calendar'],
  [microsoft, 'https://graph.microsoft.com/v1.0/me/mailFolders', 'outlook'],
  [microsoft, 'https://graph.microsoft.com/v1.0/sites/x/lists/mail', 'outlook'],
  [microsoft, 'https://graph.microsoft.com/v1.0/me/drive/root', 'onedrive'],
  [microsoft, 'https://graph.microsoft.com/v1.0/chats', 'teams'],
  [microsoft, 'https://graph.microsoft.com/v1.0/sites/root', 'sharepoint'],
  [microsoft, 'https://graph.microsoft.com/v1.0/users', undefined],
  [microsoft, 'https://outlook.office365.com/api', 'outlook'],
  [qbo, 'https://quickbooks.api.intuit.com/v3/company/1', 'accounting'],
  [qbo, 'https://quickbooks.api.intuit.com/v3', undefined],
  [xero, 'https://api.xero.com/api.xro/2.0/Invoices', 'accounting'],
  [xero, 'https://api.xero.com/connections', undefined],
])('%o of %s is %s', (infer, url, service) => {
  expect(infer(url)).toBe(service);
});
