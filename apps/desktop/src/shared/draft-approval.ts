import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';

/**
 * The message that tells the agent to send an approved draft. Host and windows find the draft in the transcript again
 * by its JSON block, so that block is read by programs as well as by the model.
 */
export function createDraftApprovalMessage(draft: DraftMessageRequest): string {
  const { requestId, medium, appName, appLogo, sender, to, recipients, recipientDetails, subject, message } =
    draft;
  const payload = {
    action: 'send_draft_message',
    requestId,
    draft_message: {
      medium,
      appName,
      appLogo,
      sender,
      to,
      recipients,
      recipientDetails,
      subject,
      message,
    },
  };
  // A code block inside the draft would end the block around it.
  const json = JSON.stringify(payload, null, 2).replaceAll('```', String.raw`\u0060\u0060\u0060`);
  return [
    'User approved draft message for sending.',
    'Use the structured payload below as source of truth and execute the send action.',
    'After attempting send, respond with exactly:',
    '1) one JSON payload in a JSON code block with this shape:',
    '{"action":"send_draft_message_result","requestId":"<same requestId>","status":"sent|failed","error":"optional"}',
    '2) one short plain-text confirmation sentence for the user (for example: "Email sent." or "Message sent.").',
    '```json',
    json,
    '```',
  ].join('\n');
}
