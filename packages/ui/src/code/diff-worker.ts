import '@pierre/diffs/worker/worker-portable.js';
