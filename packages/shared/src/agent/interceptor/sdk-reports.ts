/** Where the SDK names another program, its commands, its service, or a tool that only it has. */
const CORRECTIONS: [RegExp, string][] = [
  [
    /^API Error: Claude Code is unable to respond to this request, .+? Usage Policy \(\S+\)(.+?)(?: If you are seeing this refusal repeatedly, .+)?$/s,
    'The model declined this task because it appears to violate the usage policy of the AI service$1',
  ],
  [
    /^API Error: Claude's response exceeded the (\d+) output token maximum\. .+$/,
    'The answer was cut off after $1 tokens, the limit for one answer. Ask for less at once.',
  ],
  [/^(API Error: .+) · check status\.claude\.com$/s, '$1'],
  [/^(There's an issue with the selected model .+) Run --model .+$/, '$1'],
  [/^(Invalid API key|Not logged in) · .+$/, '$1'],
  [/^No assistant messages found$/, 'The sub-agent has ended without an answer.'],
  [/^(agentId: .+?)(?: \(use SendMessage .+ agent\)| Use SendMessage .+ agent\.)/m, '$1'],
];

/** Corrects what the SDK reports about the work of a sub-agent, or about a question outside the conversation. */
export function correctSdkReport(report: string): string {
  return CORRECTIONS.reduce((text, [pattern, words]) => text.replace(pattern, words), report);
}
