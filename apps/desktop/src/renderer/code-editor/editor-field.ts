import packaged from 'react-simple-code-editor';

/** The package is a CommonJS module: some bundlers give its default export, others the module around it. */
export const EditorField = 'default' in packaged ? (packaged.default as typeof packaged) : packaged;
