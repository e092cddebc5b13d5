/** Set by the start-up after every module has loaded: read them when you run, not while you load. */
declare var SERVER_URL: string | undefined
declare var COUNTRY_CODE: string | undefined
