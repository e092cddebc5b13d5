export declare function tidyEmail(text: string): string
export declare function emailProblem(text: string): string
export declare function suggestEmailFix(text: string): string
export declare function normalizePhone(text: string, callingCode?: string): string
export declare function phoneProblem(text: string): string
